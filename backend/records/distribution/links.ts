/*
 * Keeps the versions of how an agent and an influencer split the commission on one product, from
 * proposal to end. `shareGoods` and `shareAnew` check the shares and leave a version in review;
 * `lives` then accepts or refuses it, and accepting first ends the version in force. Unique
 * indexes allow one version in force and one proposal for each pair of influencer and goods. The
 * list endpoints read the same rows through `pageOf`, which turns stored shares into percents.
 * When a cooperation ends, its proposals are deleted and the version in force is closed.
 */
import { linkStates as states, type ExpertLink, type LinkState } from '../../../contract/distribution/links'
import { messageKinds } from '../../../contract/messages'
import type { Caller } from '../../core/caller'
import { now } from '../../core/clock'
import { db, type Value } from '../../core/database'
import { endpoint, refuse } from '../../core/endpoint'
import { life } from '../../core/life'
import { operator } from '../../core/operator'
import { owned } from '../../core/owned'
import { containing, needed, text } from '../../core/read'
import { schema } from '../../core/schema'
import { notifyUser, sentence } from '../messages/notifications'
import { myExpert, runningExpert, whenCooperationEnds } from './experts'
import { sampleGoods } from './sampleGoods'
import { unlessPlayed } from '../system/unplayed'

/**
 * How an agent and an influencer share the commission of some goods. Each change is a version of its own: it waits for
 * staff while the one before still holds. Shares are hundredths of a percent.
 */
schema('expertLinks', [
  `CREATE TABLE expert_links (
    id TEXT PRIMARY KEY,
    user_id TEXT NOT NULL REFERENCES users (id) ON DELETE CASCADE,
    expert_id TEXT NOT NULL REFERENCES experts (id) ON DELETE CASCADE,
    product_id TEXT NOT NULL REFERENCES sample_goods (id),
    agent_share INTEGER NOT NULL CHECK (agent_share >= 0),
    expert_share INTEGER NOT NULL CHECK (expert_share >= 0),
    is_ratio_effective INTEGER NOT NULL,
    reason_for_rejection TEXT NOT NULL DEFAULT '',
    expert_link TEXT NOT NULL DEFAULT '',
    proportional_effective_time TEXT NOT NULL DEFAULT '',
    proportional_expiration_time TEXT NOT NULL DEFAULT '',
    create_time TEXT NOT NULL
  ) STRICT;
  CREATE INDEX expert_links_of_user ON expert_links (user_id, product_id);
  CREATE INDEX expert_links_of_expert ON expert_links (expert_id, product_id);
  CREATE UNIQUE INDEX expert_links_in_force ON expert_links (expert_id, product_id) WHERE is_ratio_effective = 2;
  CREATE UNIQUE INDEX expert_links_waiting ON expert_links (expert_id, product_id)
    WHERE is_ratio_effective IN (1, 3)`,
  // Links used to outlive the cooperation.
  `DELETE FROM expert_links WHERE is_ratio_effective IN (1, 3)
     AND expert_id IN (SELECT id FROM experts WHERE collaboration_status = 2);
   UPDATE expert_links SET is_ratio_effective = 4,
     proportional_expiration_time = (SELECT termination_date_cooperation || ' 00:00:00' FROM experts WHERE id = expert_id)
   WHERE is_ratio_effective = 2 AND expert_id IN (SELECT id FROM experts WHERE collaboration_status = 2)`,
  `CREATE INDEX expert_links_in_review ON expert_links (create_time) WHERE is_ratio_effective = 1`,
  'CREATE INDEX expert_links_of_goods ON expert_links (product_id, proportional_effective_time)',
])

export interface LinkRow {
  id: string
  user_id: string
  expert_id: string
  product_id: string
  agent_share: number
  expert_share: number
  is_ratio_effective: LinkState
  /**
   * Filled by a refusal and emptied again when `shareAnew` sends the proposal back to review.
   */
  reason_for_rejection: string
  expert_link: string
  /**
   * Empty until staff accept the version; the history endpoint relies on this to leave out
   * proposals.
   */
  proportional_effective_time: string
  proportional_expiration_time: string
}
type Listed = LinkRow & Pick<ExpertLink, 'product_name' | 'expert_name' | 'expert_uid' | 'platform'>

/**
 * Queries made through `links.of(caller)` select from `mine`, so the SQL below names that instead
 * of the table.
 */
const links = owned<LinkRow>('expert_links', 'user_id')
const named = `SELECT mine.*, product_name, talent_nickname AS expert_name, uid AS expert_uid, experts.platform
  FROM mine JOIN experts ON experts.id = expert_id JOIN sample_goods ON sample_goods.id = product_id`

/**
 * Drops the owner and the creation time, and turns hundredths of a percent into percents: a stored
 * 1250 goes out as 12.5.
 */
const shown = ({
  user_id: _owner,
  agent_share,
  expert_share,
  create_time: _time,
  ...link
}: Listed & { create_time?: string }): ExpertLink => ({
  ...link,
  investment_commission_percentage: agent_share / 100,
  expert_commission: expert_share / 100,
})

/** What holds stands beside what is to hold next. */
const order = 'max(mine.id) OVER (PARTITION BY expert_id, product_id) DESC, mine.id DESC'

/**
 * `where` becomes part of the statement as it stands, so callers build it from constants and hand
 * over whatever was sent in `values`, in the order of the question marks.
 */
function pageOf(caller: Caller, sent: { pageNo?: unknown; pageSize?: unknown }, where: string, ...values: Value[]) {
  const { records, ...rest } = links
    .of(caller)
    .page<Listed>(sent, `${named} WHERE ${where} ORDER BY ${order}`, ...values)
  return { ...rest, records: records.map(shown) }
}

/** What is to hold next, or was refused. */
const isProposed = `is_ratio_effective IN (${states.review}, ${states.rejected})`
/** What holds, and what is to hold next. */
const current = `is_ratio_effective <> ${states.ended}`

endpoint('GET /distribution/expert/link', { for: 'user' }, (caller, sent) => {
  // The same pattern is bound twice, once for the nickname and once for the UID.
  const found = containing(sent.content)
  const who = "(talent_nickname LIKE ? ESCAPE '\\' OR uid LIKE ? ESCAPE '\\')"
  return pageOf(caller, sent, `product_id = ? AND ${current} AND ${who}`, text(sent.product_id), found, found)
})

/** Of those with whom the cooperation has ended it tells what held last. */
const last = `NOT EXISTS (SELECT 1 FROM expert_links later
  WHERE later.expert_id = mine.expert_id AND later.product_id = mine.product_id AND later.id > mine.id)`
// A pair whose versions are ended, ended and in force shows only the third. Once the cooperation
// closes that one too, it has no successor and `last` still lets it through.
endpoint('GET /distribution/goods/list', { for: 'user' }, (caller, sent) =>
  pageOf(caller, sent, `expert_id = ? AND (${current} OR ${last})`, myExpert(caller, sent.expert_id).id),
)

// Versions that hold or have held carry a start time, so proposals and refusals stay out of the
// history.
endpoint('GET /distribution/history/scale', { for: 'user' }, (caller, sent) =>
  pageOf(
    caller,
    sent,
    "expert_id = ? AND product_id = ? AND proportional_effective_time <> ''",
    text(sent.expert_id),
    text(sent.product_id),
  ),
)

/** The goods say what there is to share. */
const most = (productId: unknown) => {
  // The goods' own two shares count only as a sum: 1500 and 500 make a cap of 2000, which agent
  // and influencer may divide otherwise.
  const { agent_share, expert_share } = sampleGoods(productId)
  return agent_share + expert_share
}
endpoint('GET /distribution/getScale', { for: 'user' }, (_caller, sent) => most(sent.product_id) / 100)

interface SentShares {
  investment_commission_percentage?: unknown
  expert_commission?: unknown
}

function sharesOf(sent: SentShares, productId: string) {
  // Both shares go through the same parser, and the label tells the caller which of them was
  // refused.
  const [agent_share, expert_share] = [
    [sent.investment_commission_percentage, '商务提成'],
    [sent.expert_commission, '达人佣金'],
  ].map(([value, label]) => {
    // One to three digits, then optionally a point with up to two more. Signs and empty text don't
    // match and are refused.
    const [, whole, part = ''] =
      /^(\d{1,3})(?:\.(\d{0,2}))?$/.exec(text(value).trim()) ??
      refuse(`请输入${label as string}，不小于0，最多两位小数。`)
    // Whole and decimal digits are joined as integers, so no rounding error reaches the comparison
    // with the cap. "12.5" gives 12 * 100 + 50 = 1250, and "7" gives 700 because the missing part
    // is padded to "00".
    return Number(whole) * 100 + Number(part.padEnd(2, '0'))
  }) as [number, number]
  // Reaching the cap exactly is allowed: with a cap of 2000, shares of 1250 and 750 pass and 1250
  // and 751 don't.
  const cap = most(productId)
  if (agent_share + expert_share > cap) refuse(`两者相加佣金不可超过${cap / 100}%`)
  return { agent_share, expert_share }
}

/** Nothing comes back when the influencer has no UID, by which their sales would be known. */
export function shareGoods(caller: Caller, sent: SentShares & { expert_id?: unknown; product_id?: unknown }) {
  const [expert, goods] = [runningExpert(caller, sent.expert_id), sampleGoods(sent.product_id)]
  if (expert.platform !== goods.platform) refuse('该达人与商品不在同一平台，请重新选择。')
  // The shares are checked before the UID, so a wrong number is refused even for an influencer for
  // whom nothing would be added.
  const shares = sharesOf(sent, goods.id)
  if (!expert.uid) return null
  // A refused proposal counts here as well and has to be edited with `shareAnew`. Only ended
  // versions leave room for a fresh start.
  const known = `SELECT * FROM mine WHERE expert_id = ? AND product_id = ? AND ${current} LIMIT 1`
  if (links.of(caller).all(known, expert.id, goods.id).length) refuse('该达人已有此商品的链接，可直接编辑比例。')
  return begin(caller, { expert_id: expert.id, product_id: goods.id }, shares)
}
endpoint('POST /distribution/associated/goods', { for: 'user' }, (caller, sent) =>
  shareGoods(caller, sent) ? true : null,
)

/**
 * Both callers have made sure that the pair has no proposal yet; a second one would break the
 * unique index on waiting versions.
 */
const begin = (
  caller: Caller,
  about: { expert_id: string; product_id: string },
  shares: { agent_share: number; expert_share: number },
) => links.of(caller).add({ ...about, ...shares, is_ratio_effective: states.review, create_time: now() })

/**
 * The id may name the version in force or the proposal; either way both are looked up by
 * influencer and goods. Say 1000/500 holds and 1200/300 waits: sending 10 and 5 withdraws the
 * proposal, while 11 and 4 rewrites it to 1100/400. With nothing waiting, 11 and 4 would start a
 * new version and 10 and 5 would be refused as no change.
 */
export function shareAnew(caller: Caller, sent: SentShares & { id?: unknown }) {
  const { expert_id, product_id, is_ratio_effective } = links.of(caller).get(sent.id)
  if (is_ratio_effective === states.ended) refuse('该比例已失效，请刷新后再试。')
  runningExpert(caller, expert_id)
  const shares = sharesOf(sent, product_id)
  const waits = `SELECT * FROM mine WHERE expert_id = ? AND product_id = ? AND ${isProposed}`
  const [waiting] = links.of(caller).all(waits, expert_id, product_id)
  const holds = `SELECT * FROM mine WHERE expert_id = ? AND product_id = ? AND is_ratio_effective = ${states.inForce}`
  const [inForce] = links.of(caller).all(holds, expert_id, product_id)
  // With nothing in force the first comparison is a number against undefined, so this is false and
  // the second one isn't reached.
  const isSame = shares.agent_share === inForce?.agent_share && shares.expert_share === inForce.expert_share
  if (!waiting) {
    if (isSame) refuse('比例没有变化。')
    return begin(caller, { expert_id, product_id }, shares)
  }
  // The influencer has published the link of what holds, and a new version would end it.
  if (isSame) {
    links.of(caller).remove(waiting.id)
    return inForce!
  }
  // The proposal keeps its id, and a refused one returns to review without its old reason. The new
  // `create_time` also moves the start from which `unlessPlayed` below counts.
  return links
    .of(caller)
    .change(waiting.id, { ...shares, is_ratio_effective: states.review, reason_for_rejection: '', create_time: now() })
}
endpoint('POST /distribution/edit/scale', { for: 'user' }, (caller, sent) => {
  shareAnew(caller, sent)
  return null
})

/** Nothing is earned by a link any more, and nothing waits for staff. */
whenCooperationEnds(({ id }) => {
  // Proposals go first and entirely, refused ones included, so none is left to be accepted after
  // the end. What held is kept as ended, for the lists and the history.
  db.run(`DELETE FROM expert_links WHERE expert_id = ? AND ${isProposed}`, id)
  db.run(
    `UPDATE expert_links SET is_ratio_effective = ${states.ended}, proportional_expiration_time = ?
     WHERE expert_id = ? AND is_ratio_effective = ${states.inForce}`,
    now(),
    id,
  )
})

/** The agent hears what staff have decided. */
function tell({ user_id, expert_id, product_id }: LinkRow, isAccepted: boolean, more = '') {
  // In good news `more` is an additional sentence and may be empty; in a refusal it is the reason
  // itself.
  const { product_name, platform } = sampleGoods(product_id)
  const { name } = db.one<{ name: string }>('SELECT talent_nickname AS name FROM experts WHERE id = ?', expert_id)!
  const link = `“${name}”带货“${product_name}”的链接`
  notifyUser(user_id, {
    kind: messageKinds.user,
    title: isAccepted ? '达人专属链接已生效' : '达人专属链接未通过审核',
    content: isAccepted ? `${link}已生效，复制给达人就可以开始带货。${more}` : `${link}未通过审核：${sentence(more)}`,
    door: ['看链接', 'attractInvestmentLink', { id: product_id, platform: `${platform}` }],
    card: { kind: 'expertLink', profile_picture: '/static/images/distribution/commission.png' },
  })
}

/** The version before ends in the moment in which this one begins. */
function takeEffect(link: LinkRow, sent: Record<string, unknown>) {
  const { id, expert_id, product_id } = link
  // The update excludes the version being accepted. Its result tells whether another one was in
  // force, and only then is the agent asked to replace the link they gave out.
  const replaced = db.run(
    `UPDATE expert_links SET is_ratio_effective = ${states.ended}, proportional_expiration_time = ?
     WHERE expert_id = ? AND product_id = ? AND is_ratio_effective = ${states.inForce} AND id <> ?`,
    now(),
    expert_id,
    product_id,
    id,
  )
  tell(link, true, replaced ? '原链接已失效，请让达人换成新链接。' : '')
  // When no link was sent, one is made from the last ten characters of the id.
  const expert_link = text(sent.link, `https://haohuo.example.com/s/${id.slice(-10)}`)
  // This state replaces the `to` of the transition, which still says review.
  return { is_ratio_effective: states.inForce, expert_link, proportional_effective_time: now() }
}

// A version under review keeps its state until the one before has ended, since only one can be in force.
const lives = life<LinkRow, never, LinkState, 'approve' | 'reject'>(
  { table: 'expert_links', column: 'is_ratio_effective', who: {} },
  [
    { from: states.review, request: 'approve', who: 'time', to: states.review, does: takeEffect },
    {
      from: states.review,
      request: 'reject',
      who: 'time',
      to: states.rejected,
      // The reason is demanded before anything is told, so a refusal without one sends no message.
      does(link, sent) {
        const reason_for_rejection = needed(sent.reason, 'Give a "reason".')
        tell(link, false, reason_for_rejection)
        return { reason_for_rejection }
      },
    },
  ],
)
export const reviewLink = lives.pass

const inReview = `is_ratio_effective = ${states.review}`
// This approval brings no link of its own, so `takeEffect` makes one from the id.
unlessPlayed('2d', { table: 'expert_links', where: inReview, since: 'create_time' }, (id) => lives.pass(id, 'approve'))

operator(
  'POST influencers/links/LINK/approve',
  'Staff accept a split of the commission, and its link is made: {"link": "https://…"}.',
  (sent) => {
    lives.pass(text(sent.LINK), 'approve', sent)
  },
)
operator('POST influencers/links/LINK/reject', 'Staff refuse it: {"reason": "…"}.', (sent) => {
  lives.pass(text(sent.LINK), 'reject', sent)
})
