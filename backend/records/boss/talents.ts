import { messageKinds } from '../../../contract/messages'
import {
  memberLists,
  talentStates as states,
  statesToAsk,
  type MemberList,
  type SquareTalent,
} from '../../../contract/boss/teams'
import { maskPhone } from '../../../contract/numbers'
import type { Caller } from '../../core/caller'
import { before, now } from '../../core/clock'
import { db } from '../../core/database'
import { endpoint, refuse } from '../../core/endpoint'
import { newId } from '../../core/ids'
import { life } from '../../core/life'
import { operator } from '../../core/operator'
import { owned } from '../../core/owned'
import { containing, text, whole } from '../../core/read'
import { schema } from '../../core/schema'
import { notifyUser, type Notice } from '../messages/notifications'
import { whenBack } from '../people/formerNumbers'
import { hasLeft, needUser, userByPhone } from '../people/users'
import { openStore } from '../stores/store'
import { rightsOf } from './shares'
import { isBoss, joinedAnywhere, needBoss, wasBoss, type BossTalent } from './teams'
import { unlessPlayed } from '../system/unplayed'

/** Whoever had joined one team was still asked for by others, took a seat there, and was theirs once the first let go. */
schema('2026-12-24 16:27 bossTalents', [
  `INSERT INTO notifications (id, receiver, sms_code, title, content, create_time, buttons, param)
    SELECT strftime('%s', 'now') || substr(asked.id, -9), leaders.staff_id, 'yhxx', '用户已加入其他团队',
      '您申请加入团队的用户（' || substr(talents.phone, 1, 3) || '****' || substr(talents.phone, -4) || '）已加入其他团队，本次申请已结束。',
      datetime('now', '+8 hours'), '[]', '{}'
    FROM boss_talents AS asked
      JOIN boss_talents AS joined ON joined.talent_id = asked.talent_id AND joined.state = 2
      JOIN users AS leaders ON leaders.id = asked.leader_id JOIN users AS talents ON talents.id = asked.talent_id
    WHERE asked.state = 1;
  UPDATE boss_talents SET state = 0
    WHERE state = 1 AND talent_id IN (SELECT talent_id FROM boss_talents WHERE state = 2)`,
])

// Whoever stands in a square without the right has lost it. So far they were paid all the same, and told nothing.
schema('2026-12-25 12:38 endedSales', [
  `ALTER TABLE users ADD COLUMN sale_ended_time TEXT;
  UPDATE users SET sale_ended_time = datetime('now', '+8 hours')
    WHERE phone NOT LIKE '已注销%' AND id IN (SELECT talent_id FROM boss_talents)
      AND staff_id IN (SELECT id FROM staff WHERE is_talent_investment_flag = 0);
  INSERT INTO notifications (id, receiver, sms_code, title, content, create_time, buttons, param)
    SELECT strftime('%s', 'now') || printf('%09d', row_number() OVER ()), staff_id, 'yhxx', '您的微信分销权限已取消',
      '今后从您的店铺卖出的商品没有佣金'
        || iif(EXISTS (SELECT 1 FROM customers WHERE partner_id = users.id AND standing = 'kept'), '，您名下客户的订单除外', '')
        || '。此前付款的订单照常结算。如有疑问请联系您的HR。',
      sale_ended_time, '[]', '{}'
    FROM users WHERE sale_ended_time IS NOT NULL`,
])

/** How a user comes into the team of whoever has invited them, and leaves it. */
const talents = owned<BossTalent>('boss_talents', 'leader_id')

/** How many a team has, and how many of them are still being looked at. */
const sizeOf = (leaderId: string) =>
  db.one<{ count: number }>(
    `SELECT count(*) AS count FROM boss_talents WHERE leader_id = ? AND state IN (${states.asked}, ${states.joined})`,
    leaderId,
  )!.count

const maySell = (userId: string) =>
  !!db.one(
    'SELECT 1 FROM users JOIN staff ON staff.id = staff_id WHERE users.id = ? AND is_talent_investment_flag = 1',
    userId,
  )

/** Who has just joined stays for a month. */
const leastStay = '30d'

const hasNoRight = '该用户已被取消微信分销权限，请添加其他用户。'

/** Why somebody can't join a team. Whoever is in that of a former member can. */
function obstacleToJoining({ leader_id, talent_id }: BossTalent) {
  if (!maySell(talent_id)) return hasNoRight
  const other = joinedAnywhere(talent_id, leader_id)
  return other && isBoss(other.leader_id) ? '该用户已加入其他团队，请添加其他用户。' : undefined
}

const lives = life({ table: 'boss_talents', column: 'state', who: { leader: talents.isOf } }, [
  {
    from: statesToAsk,
    request: 'ask',
    who: 'leader',
    to: states.asked,
    does(talent: BossTalent, _sent, caller) {
      const { members } = rightsOf(needBoss(caller!))
      // The one who is asked for is counted by now.
      if (sizeOf(talent.leader_id) > members) refuse(`当前等级最多可邀请${members}名成员，提升团队等级后可继续添加。`)
      const obstacle = obstacleToJoining(talent)
      if (obstacle) refuse(obstacle)
      return { asked_time: now() }
    },
  },
  // The platform looks at each of them.
  {
    from: states.asked,
    request: 'accept',
    who: 'time',
    to: states.joined,
    does(talent) {
      leaveFormerTeam(talent)
      endOtherRequests(talent)
      return { join_team_time: now(), departure_time_from_team: null }
    },
  },
  { from: states.asked, request: 'reject', who: 'time', to: states.free },
  {
    from: states.joined,
    request: 'remove',
    who: 'leader',
    to: states.removed,
    does({ join_team_time }) {
      if (join_team_time! > before(leastStay)) refuse('加入不满一个月的成员不能移除。')
      return { departure_time_from_team: now() }
    },
  },
  {
    from: states.joined,
    request: 'leave',
    who: 'time',
    to: states.removed,
    does: () => ({ departure_time_from_team: now() }),
  },
])

/** Those who came or left last stand first. */
const lists: Record<MemberList, [which: string, order: string]> = {
  [memberLists.current]: [`mine.state = ${states.joined}`, 'join_team_time DESC'],
  [memberLists.removed]: [`mine.state = ${states.removed}`, 'departure_time_from_team DESC'],
}

endpoint('GET /boss/talent/square/find/talent/square', { for: 'user' }, (caller, sent) => {
  const wanted = containing(sent.name)
  const [which, order] = lists[whole(sent.type) as MemberList] ?? ['TRUE', 'mine.id DESC']
  const found = talents.of(caller).page<SquareTalent>(
    sent,
    `SELECT mine.id, staff.photo, staff.name, staff.real_name, users.phone, join_team_time, departure_time_from_team,
       is_talent_investment_flag,
       iif(mine.state <> ${states.joined} AND EXISTS (
         SELECT 1 FROM boss_talents AS other WHERE other.talent_id = mine.talent_id AND other.state = ${states.joined}
           AND ${wasBoss('other.leader_id', `'${now()}'`)}
       ), ${states.elsewhere}, mine.state) AS state
     FROM mine JOIN users ON users.id = talent_id JOIN staff ON staff.id = staff_id
     WHERE (staff.name LIKE ? ESCAPE '\\' OR staff.real_name LIKE ? ESCAPE '\\') AND ${which}
     ORDER BY ${order}, mine.id DESC`,
    wanted,
    wanted,
  )
  return { ...found, records: found.records.map((talent) => ({ ...talent, phone: maskPhone(talent.phone) })) }
})

endpoint('POST /boss/talent/square/add/team', { for: 'user' }, (caller, sent) => {
  lives.ask(caller, text(sent.id), 'ask')
  return null
})
endpoint('POST /boss/talent/square/remove', { for: 'user' }, (caller, sent) => {
  lives.ask(caller, text(sent.id), 'remove')
  return null
})

/** Why a member can't have somebody in their square; nothing where they can. */
function obstacleTo(leaderId: string, talentId: string) {
  const { ended, inviter } = db.one<{ ended: string | null; inviter: string | null }>(
    `SELECT sale_ended_time AS ended, (SELECT id FROM users WHERE staff_id = director_id) AS inviter
     FROM users JOIN staff ON staff.id = staff_id WHERE users.id = ?`,
    talentId,
  )!
  if (ended) return hasNoRight
  const isAnothers = inviter && inviter !== leaderId && !hasLeft(inviter) && isBoss(inviter)
  return isAnothers ? '该用户由其他BOSS会员邀请，请添加其他用户。' : undefined
}

/** A name as it is compared: proven ones are kept without “·”, and the page drops blanks. */
const nameAlone = (name: string) => name.replace(/[\s·]/g, '')

/** Nobody learns by it who is registered under a number: the name or the code has to fit too. */
function requested(sent: { phone?: unknown; name?: unknown; invitation_code?: unknown }) {
  const [phone, name, code] = [text(sent.phone), nameAlone(text(sent.name)), text(sent.invitation_code).toUpperCase()]
  if (!phone) refuse('请填写手机号。', 400)
  if (!name && !code) refuse('姓名和被添加用户邀请码请至少填写一项。', 400)
  const user = userByPhone(phone)
  const staff =
    user &&
    db.one<{ name: string; real_name: string; invitation_code: string }>(
      'SELECT * FROM staff WHERE id = ?',
      user.staff_id,
    )
  const fits =
    staff &&
    (!name || [staff.name, staff.real_name].map(nameAlone).includes(name)) &&
    (!code || staff.invitation_code === code)
  return fits ? user.id : refuse('没有找到符合条件的用户，请核对手机号、姓名或邀请码。', 400)
}

endpoint('POST /boss/talent/square/add/square', { for: 'user', most: 10 }, (caller: Caller, sent) => {
  needBoss(caller)
  const talent_id = requested(sent)
  if (talent_id === caller.id) refuse('不能添加自己。', 400)
  const between = 'leader_id = ? AND talent_id = ?'
  if (db.one(`SELECT 1 FROM boss_talents WHERE ${between}`, caller.id, talent_id))
    refuse('该用户已在您的人才广场中。', 400)
  if (db.one(`SELECT 1 FROM boss_requests WHERE ${between}`, caller.id, talent_id))
    refuse('您已申请过添加该用户，请等待客服审核。', 400)
  const obstacle = obstacleTo(caller.id, talent_id)
  if (obstacle) refuse(obstacle, 400)
  db.insert('boss_requests', { id: newId(), leader_id: caller.id, talent_id, create_time: now() })
  return null
})

/** One right that two fields tell of: to sell in the mini program, and to be taken into a team. */
const setRight = (staffId: string, may: 0 | 1) =>
  db.update('staff', staffId, { wx_distribution_flag: may, is_talent_investment_flag: may })

/** Whoever may sell goods has a store, and appears in the square of whoever has invited them. */
export function allowToSell(userId: string, leaderId?: string) {
  const staff = db.one<{ id: string; inviter: string | null }>(
    `SELECT staff.id, (SELECT users.id FROM users WHERE users.staff_id = staff.director_id) AS inviter
     FROM staff JOIN users ON users.staff_id = staff.id WHERE users.id = ?`,
    userId,
  )!
  setRight(staff.id, 1)
  db.update('users', userId, { sale_ended_time: null })
  openStore(userId)
  const leader_id = leaderId ?? staff.inviter
  if (leader_id)
    db.run('INSERT OR IGNORE INTO boss_talents (id, leader_id, talent_id) VALUES (?, ?, ?)', newId(), leader_id, userId)
}

/** From then on the store brings nothing, unless its buyers are customers whom the owner looks after. */
function endSale({ id, staffId }: Caller) {
  setRight(staffId, 0)
  if (!db.run('UPDATE users SET sale_ended_time = ? WHERE id = ? AND sale_ended_time IS NULL', now(), id)) return
  const keeps = db.one("SELECT 1 FROM customers WHERE partner_id = ? AND standing = 'kept'", id)
  const content = `今后从您的店铺卖出的商品没有佣金${keeps ? '，您名下客户的订单除外' : ''}。此前付款的订单照常结算。如有疑问请联系您的HR。`
  tell(id, '您的微信分销权限已取消', content)
}

// Nobody gets the right back by closing their account.
whenBack((userId, formerId) => {
  if (maySell(userId)) return
  db.run(
    'UPDATE users SET sale_ended_time = (SELECT sale_ended_time FROM users WHERE id = ?) WHERE id = ? AND sale_ended_time IS NULL',
    formerId,
    userId,
  )
})

operator(
  'POST talents/PHONE/sell',
  'HR lets the user sell goods in a store of their own, or no longer: {"may": false}. Whoever has invited them finds them in the square.',
  ({ PHONE, may }) => {
    const user = needUser(PHONE)
    if (may === false) endSale(user)
    else allowToSell(user.id)
  },
)

const tell = (userId: string, title: string, content: string, door?: Notice['door']) =>
  notifyUser(userId, {
    kind: messageKinds.user,
    title,
    content,
    door,
    card: door && { profile_picture: '/static/images/pages_boss/teamImg.png' },
  })

function leaveFormerTeam({ leader_id, talent_id }: BossTalent): void {
  const former = joinedAnywhere(talent_id, leader_id)
  if (former) lives.pass(former.id, 'leave')
}

/** Whoever joins a team is free for no other one. */
function endOtherRequests({ id, talent_id }: BossTalent): void {
  const others = db.all<BossTalent & { phone: string }>(
    `SELECT boss_talents.*, phone FROM boss_talents JOIN users ON users.id = talent_id
     WHERE talent_id = ? AND state = ${states.asked} AND boss_talents.id <> ?`,
    talent_id,
    id,
  )
  for (const { id, leader_id, phone } of others) {
    lives.pass(id, 'reject')
    const content = `您申请加入团队的用户（${maskPhone(phone)}）已加入其他团队，本次申请已结束。`
    tell(leader_id, '用户已加入其他团队', content)
  }
}

/** Customer service has looked at a request for somebody: to join a team, else to be found in the square. */
function decide(talentId: string, agreed: boolean) {
  const asked = db.one<BossTalent>(
    'SELECT * FROM boss_talents WHERE talent_id = ? AND state = ?',
    talentId,
    states.asked,
  )
  const request =
    asked ??
    db.one<{ id: string; leader_id: string }>(
      'SELECT id, leader_id FROM boss_requests WHERE talent_id = ? ORDER BY id LIMIT 1',
      talentId,
    ) ??
    refuse('没有等待处理的申请。')
  const obstacle = !isBoss(request.leader_id)
    ? '您的BOSS会员已到期，请续费后重新申请。'
    : asked
      ? obstacleToJoining(asked)
      : obstacleTo(request.leader_id, talentId)
  const isAccepted = agreed && !obstacle
  if (asked) lives.pass(asked.id, isAccepted ? 'accept' : 'reject')
  else {
    db.remove('boss_requests', request.id)
    if (isAccepted) allowToSell(talentId, request.leader_id)
  }
  const { phone, realname } = db.one<{ phone: string; realname: string }>(
    'SELECT phone, realname FROM users WHERE id = ?',
    talentId,
  )!
  const [leader, number, name] = [request.leader_id, maskPhone(phone), realname || maskPhone(phone)]
  if (!isAccepted)
    tell(
      leader,
      '添加用户未通过审核',
      `您申请添加的用户（${number}）未通过审核${obstacle ? `：${obstacle}` : '，请核对信息后重新提交申请。'}`,
    )
  else if (asked) tell(leader, '新成员已加入您的团队', `${name}出单后，您就有团队提成。`, ['去看看', 'myTeam'])
  else
    tell(leader, '您添加的用户已通过审核', `${name}已出现在您的人才广场，可以邀请加入团队了。`, [
      '去看看',
      'talentPlaza',
    ])
}

const asked = [
  { table: 'boss_talents', where: `state = ${states.asked}`, since: 'asked_time' },
  { table: 'boss_requests', where: 'true', since: 'create_time' },
]
for (const request of asked) {
  unlessPlayed('2d', request, (id) => {
    // Accepting one of them can have ended the next.
    const sql = `SELECT talent_id FROM ${request.table} WHERE id = ? AND ${request.where}`
    const found = db.one<{ talent_id: string }>(sql, id)
    if (found) decide(found.talent_id, true)
  })
}

operator(
  'POST talents/PHONE/accept',
  'Customer service has looked at a request for this user, to join a team or to be found: {"no": true} rejects it.',
  ({ PHONE, no }) => decide(needUser(PHONE).id, !no),
)
