/*
 * Serves the pages on which leaders see and edit their division, and partners look one up, see
 * their own and ask to join. Members are read afresh for each request: their figures come from the
 * commissions and indicators, and are then ranked. A partner holds one membership at a time,
 * either applied or joined, and what they may see depends on which. Asking to join writes only an
 * application; admission happens elsewhere.
 */
import {
  divisionLimits,
  joinStates,
  type DivisionResults,
  type TeamGroup,
  type TeamGroupMember,
  type TeamGroupText,
} from '../../../contract/partners/divisions'
import { partnerLevels } from '../../../contract/partners/accounts'
import type { Caller } from '../../core/caller'
import { yuan } from '../../core/cents'
import { now } from '../../core/clock'
import { db } from '../../core/database'
import { endpoint } from '../../core/endpoint'
import { newId } from '../../core/ids'
import { needed, page, text } from '../../core/read'
import { refuse } from '../../core/refuse'
import { addressesOf } from '../files/addresses'
import { lookAnew } from '../messages/processingCards'
import { isPartner, levelReached, needOpenAccount, needPartner } from './accounts'
import {
  divisionOf,
  isInTeamOf,
  leaveDivision,
  membersOf,
  membershipOf,
  noteLeaving,
  shownDivision,
  type Division,
} from './divisions'
import { completionOf } from './indicators'
import { lastMonth, monthSpan } from './months'
import { hasReachedTarget } from './subsidy'
import { salesOf } from './commissions'
import { newLv2Customers, userOf } from './figures'

/**
 * Expects a staff id that has a user as well, since the sales figures go by the user's id while
 * level and completion go by the staff id. It runs several queries per member.
 */
function shownMember(staffId: string): TeamGroupMember {
  const person = db.one<{ id: string; name: string; photo: string }>(
    'SELECT users.id, name, photo FROM staff JOIN users ON staff_id = staff.id WHERE staff.id = ?',
    staffId,
  )!
  const level = levelReached({ staffId })
  const month = monthSpan('')
  return {
    worker_user_id: staffId,
    worker_user_name: person.name,
    worker_user_avatar: person.photo,
    worker_user_level: level,
    team_level: level,
    has_ended: !isPartner({ staffId }),
    join_status: joinStates.joined,
    worker_lv2_count: newLv2Customers(person.id, month),
    completion_rate: completionOf(staffId, month),
    performance: yuan(salesOf(person.id, month).cents),
    last_performance: yuan(salesOf(person.id, lastMonth()).cents),
  }
}

/** The best first, by the figures that the division looks at: sales under a manager, else new customers. */
function ranked(division: Division) {
  const isManagers = shownDivision(division).team_level === partnerLevels.manager
  const merits = ({ performance, worker_lv2_count, completion_rate }: TeamGroupMember) =>
    isManagers
      ? [Number(performance), completion_rate, worker_lv2_count]
      : [worker_lv2_count, completion_rate, Number(performance)]
  return membersOf(division.id)
    .map(shownMember)
    .sort((one, other) => {
      // The first merit that differs decides, larger first. With [5, 80, 1000] against [5, 90,
      // 200], the second place differs and 90 - 80 is positive, so the other goes first; the third
      // is never looked at. Equal merits keep the order of `membersOf`.
      const [own, others] = [merits(one), merits(other)]
      const at = own.findIndex((merit, place) => merit !== others[place])
      return at < 0 ? 0 : others[at]! - own[at]!
    })
}

function resultsOf(leader: Caller, division: Division): DivisionResults {
  // Sums are made in cents and turned into yuan once at the end, so no rounding or text gets into
  // the addition. A member without orders adds zeros and isn't counted among the sellers.
  const sales = membersOf(division.id).map((staffId) => salesOf(userOf(staffId), monthSpan('')))
  const sum = (of: 'cents' | 'commission') => yuan(sales.reduce((total, one) => total + one[of], 0))
  return {
    performance: sum('cents'),
    has_reached_target: hasReachedTarget(leader, monthSpan('')),
    sellers: sales.filter(({ orders }) => orders).length,
    income: sum('commission'),
  }
}

endpoint('GET /tarvoPartner/public/query_mine_team_group_info', { for: 'user' }, (caller) => {
  const division = divisionOf(caller)
  // Whoever leads no division gets an empty object, while the page for members below answers null
  // without a membership.
  if (!division) return {}
  const members = ranked(division)
  // Splits at the supervisor level, so everybody lands in exactly one list; filtering keeps the
  // ranking within each.
  const isSpecialist = ({ team_level }: TeamGroupMember) => team_level < partnerLevels.supervisor
  return {
    team_group_info: shownDivision(division),
    Commissioner: members.filter(isSpecialist),
    Managerial: members.filter((member) => !isSpecialist(member)),
    results: resultsOf(caller, division),
  }
})

const divisionWith = (id: unknown) =>
  db.one<Division>('SELECT * FROM divisions WHERE id = ?', text(id)) ?? refuse('没有找到该部门，请重新搜索。', 400)

/** Nobody looks after its members until the leader's account goes on. */
const hasLostLeader = ({ leader_id }: Division) => !isPartner({ staffId: leader_id })

endpoint('GET /tarvoPartner/public/query_mine_join_team_group_info', { for: 'user' }, (caller) => {
  const membership = membershipOf(caller)
  if (!membership) return null
  const division = divisionWith(membership.division_id)
  // Decides what is shown: an applicant sees the division and the leader's contact, but neither
  // the group's code nor the other members.
  const isJoined = membership.join_status === joinStates.joined
  return {
    join_status: membership.join_status,
    // Whoever only asks to join reaches the leader, not yet the group.
    team_group_info: { ...shownDivision(division), ...(!isJoined && { team_wechat_group: '' }) },
    team_users: isJoined ? ranked(division) : [],
    has_lost_leader: hasLostLeader(division),
    is_given: !!membership.is_given,
  }
})

endpoint('GET /tarvoPartner/public/query_team_group_page_list', { for: 'user', most: 60 }, (_caller, sent) => {
  // Finds a division by its exact number only, apart from spaces around it. Since anybody signed
  // in can search, the ways to reach the leader and the group are blanked in what is shown.
  const found = page<Division>(sent, 'SELECT * FROM divisions WHERE team_id = ? ORDER BY id', text(sent.team_id).trim())
  const shown = (division: Division): TeamGroup => ({
    ...shownDivision(division),
    supervisor_wechat: '',
    wechat_qr_code: '',
    team_wechat_group: '',
  })
  return { ...found, records: found.records.map(shown) }
})

/**
 * Both the list of fields that are saved and the complaint for each. `satisfies` makes a new field
 * of `TeamGroupText` fail to compile until it is named here, and the order decides which missing
 * field is told first.
 */
const wanted = {
  team_avatar: '请上传部门头像',
  team_name: '请填写部门名称',
  team_introduction: '请填写部门介绍',
  supervisor_wechat: '请填写主管微信号',
  wechat_qr_code: '请上传主管微信二维码',
  team_wechat_group: '请上传部门微信群二维码',
} satisfies Record<keyof TeamGroupText, string>

/**
 * Six digits from 100000 to 999999, so there is never a leading zero: a random 0.5 gives 550000. A
 * number already taken is drawn again.
 */
const newTeamId = (): string => {
  const number = `${100_000 + Math.floor(Math.random() * 900_000)}`
  return db.one('SELECT 1 FROM divisions WHERE team_id = ?', number) ? newTeamId() : number
}

endpoint(
  'POST /tarvoPartner/public/save_update_team_group',
  { for: 'user', long: { ...divisionLimits, team_avatar: 500, wechat_qr_code: 500, team_wechat_group: 500 } },
  (caller, sent) => {
    needPartner(caller, partnerLevels.supervisor, 400)
    // Built from the keys of `wanted`, so nothing else that was sent, such as another `leader_id`,
    // reaches the database.
    const written = Object.fromEntries(
      Object.entries(wanted).map(([field, missing]) => [
        field,
        needed(sent[field as keyof TeamGroupText], missing, 400),
      ]),
    )
    if (written.team_name!.length > divisionLimits.team_name) refuse(`部门名称最多${divisionLimits.team_name}个字`, 400)
    // Read before the pictures are checked, because the check is also given the address stored so
    // far.
    const own = divisionOf(caller)
    for (const picture of ['team_avatar', 'wechat_qr_code', 'team_wechat_group'] as const)
      addressesOf(written[picture], 1, own?.[picture], 400)
    // An id means a change, and it must be that of the caller's own division. Without one a
    // division is founded, which works only while the caller leads none.
    if (text(sent.id)) {
      if (own?.id !== text(sent.id)) refuse('只能修改自己的部门。', 400)
      db.update('divisions', own.id, written)
    } else {
      if (own) refuse('您已经有自己的部门了。', 400)
      db.insert('divisions', {
        id: newId(),
        team_id: newTeamId(),
        leader_id: caller.staffId,
        create_time: now(),
        ...written,
      })
    }
    return null
  },
)

endpoint('POST /tarvoPartner/public/join_team_group', { for: 'user' }, (caller, sent) => {
  needOpenAccount(caller, 400, '加入部门')
  const division = divisionWith(sent.team_group_id)
  if (division.leader_id === caller.staffId) refuse('不能加入自己的部门。', 400)
  if (hasLostLeader(division)) refuse('该部门主管的合伙人权益已到期，请加入其他部门。', 400)
  // Keeps circles out at the time of asking; `accept` checks again, since teams can change while
  // the application waits.
  if (isInTeamOf(caller, division.leader_id)) refuse('该部门的主管是您部门的成员，请加入其他部门。', 400)
  const before = membershipOf(caller)
  const isSame = before?.division_id === division.id
  if (before?.join_status === joinStates.joined) {
    // A member may move on only from a division that was given to them, or from one whose leader
    // is no longer a partner.
    const mayLeave = before.is_given || hasLostLeader(divisionWith(before.division_id))
    if (isSame || !mayLeave) refuse('您已经加入了一个部门。', 400)
    // Only a real membership is noted as left; a mere application is dropped without it.
    noteLeaving(before)
  } else if (isSame) return null
  // The old membership or application goes before the new row comes, so that `membershipOf` finds
  // just one.
  leaveDivision(caller)
  db.insert('division_members', {
    id: newId(),
    division_id: division.id,
    staff_id: caller.staffId,
    join_status: joinStates.applied,
    apply_time: now(),
  })
  // Comes after the insert, so that the leader's cards are worked out with the new applicant among
  // them.
  lookAnew(userOf(division.leader_id))
  return null
})
