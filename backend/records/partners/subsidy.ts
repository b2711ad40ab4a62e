import { cardTitles } from '../../../contract/messages'
import { maskPhone, searchedPerson } from '../../../contract/numbers'
import { moneyStates } from '../../../contract/money'
import { partnerLevels } from '../../../contract/partners/accounts'
import { stepStates } from '../../../contract/customers/customers'
import {
  guaranteedSubsidy,
  indicatorCents,
  indicatorNames,
  subsidyKinds,
  type CustomerSubsidyRecord,
  type CustomerSubsidySummary,
  type GuaranteedSubsidy,
  type SubsidyAmounts,
  type SubsidyDetails,
  type SubsidyIndicatorProgress,
  type SubsidyKind,
  type SubsidyMemberProgress,
} from '../../../contract/partners/subsidy'
import type { Caller } from '../../core/caller'
import { centsOf, yuan } from '../../core/cents'
import { now, today } from '../../core/clock'
import { db, type Value } from '../../core/database'
import { endpoint } from '../../core/endpoint'
import { booked } from '../../core/ledger'
import { containing, page, text } from '../../core/read'
import { refuse } from '../../core/refuse'
import { schema } from '../../core/schema'
import { fingerprint } from '../../core/secrets'
import { isWaiting, offeredEvery, standingCard } from '../messages/processingCards'
import { isSamePerson } from '../people/samePerson'
import { isPartner, levelReached, needOpenAccount, never, partnerAccount, partnerLevel } from './accounts'
import { salesOf } from './commissions'
import { divisionOf, isInTeamOf, leavingsOf, membersOf } from './divisions'
import { lackOf } from './enterpriseWeChat'
import { userOf } from './figures'
import { isUnsure, progressOf, scoreOf, stepsDone, type Progress } from './indicators'
import { monthSpan, type Span } from './months'
import { indicators } from './steps'

schema('settledMonths', [
  `CREATE TABLE settled_months (
    staff_id TEXT NOT NULL REFERENCES staff (id) ON DELETE CASCADE,
    month TEXT NOT NULL,
    shown TEXT NOT NULL,
    PRIMARY KEY (staff_id, month)
  ) STRICT, WITHOUT ROWID`,
])

/** The caller, or a member of their division whose figures they look at. */
function whose(caller: Caller, staffId: unknown) {
  const asked = text(staffId) || caller.staffId
  if (asked !== caller.staffId && !isInTeamOf(caller, asked)) refuse('只能查看自己和本部门成员的数据。', 400)
  return { staffId: asked, id: userOf(asked) }
}
type Who = ReturnType<typeof whose>

/** The same for the customers themselves, whom a leader reads only with an open account. */
function whoseCustomers(caller: Caller, staffId: unknown) {
  const who = whose(caller, staffId)
  if (who.staffId !== caller.staffId) needOpenAccount(caller, 400, '查看下级的客户')
  return who
}

interface Amounts {
  have: number
  open: number
}

/** In cents: what a partner gets for each member who meets all indicators, or sells enough. */
const forMember = 20_000
const forSales = 30_000
/** In yuan. */
const departmentTarget = 2000

function ofCustomers(progress: Progress[]): Amounts {
  const earned = progress.reduce((sum, one) => sum + one.earned, 0)
  const missing = progress.reduce(
    (sum, { key, target, count }) => sum + Math.max(0, target - count) * indicatorCents[key],
    0,
  )
  const have = scoreOf(progress) === 100 ? Math.max(guaranteedSubsidy, earned) : earned
  return { have, open: Math.max(guaranteedSubsidy, earned + missing) - have }
}

const missingSales = ({ cents }: { cents: number }) => Math.max(0, departmentTarget * 100 - cents)

function memberOf(staffId: string, span: Span): SubsidyMemberProgress {
  const person = db.one<{ id: string; name: string; photo: string; phone: string }>(
    'SELECT users.id, name, photo, phone FROM staff JOIN users ON staff_id = staff.id WHERE staff.id = ?',
    staffId,
  )!
  const sales = salesOf(person.id, span)
  return {
    user_id: staffId,
    user_name: person.name,
    user_phone: maskPhone(person.phone),
    user_avatar: person.photo,
    completion_rate: scoreOf(progressOf(person.id, span)),
    completion_performance: yuan(sales.cents),
    distance_completion_performance: yuan(missingSales(sales)),
  }
}

function sorted(team: SubsidyMemberProgress[], isDone: (member: SubsidyMemberProgress) => boolean, cents: number) {
  const [completed, unfinished] = [team.filter(isDone), team.filter((member) => !isDone(member))]
  return { completed, unfinished, amounts: { have: completed.length * cents, open: unfinished.length * cents } }
}
const trained = ({ completion_rate }: SubsidyMemberProgress) => completion_rate >= 100
const soldEnough = ({ distance_completion_performance: missing }: SubsidyMemberProgress) => !Number(missing)

type ByMembers = Exclude<SubsidyKind, 'customer_subsidy'>
const isMet = { team_member_subsidy: trained, departmental_subsidy: soldEnough }
const opens = (level: number, kind: SubsidyKind) => level >= subsidyKinds.find((one) => one.kind === kind)!.level

/**
 * Whoever changes the division counts for one leader a month: the first whom they left after they had met it. Leaders
 * are settled up to two days apart, and what one of them was settled by holds for the others too.
 */
const leavingThatCounts = (member: string, kind: ByMembers, month: Span) =>
  leavingsOf('staff_id', member, month).find((leader) => {
    const kept = keptMonth(leader, month)?.info[kind].indicator_info as OfMembers | undefined
    if (kept) return kept.completed.some(({ user_id }) => user_id === member)
    const isOpen = opens(levelReached(leader), kind) && !isSamePerson(leader.id, userOf(member))
    return isOpen && isMet[kind](memberOf(member, { from: month.from, to: leader.until }))
  })

/**
 * The members by whom a leader can earn subsidy of a kind, once their level opens it. These don't count:
 * - whoever joined after the month
 * - whoever's partner account had ended before it
 * - the leader's own other accounts
 */
function membersFor(who: Who, kind: ByMembers, span: Span, own = partnerLevel(who)) {
  const division = divisionOf(who)
  if (!division || !opens(own, kind)) return []
  const month = monthSpan(span.from.slice(0, 7))
  const present = membersOf(division.id, span.to)
  const left = leavingsOf('division_id', division.id, month).map(({ member }) => member)
  return [...new Set([...present, ...left])].flatMap((member) => {
    const end = partnerAccount({ staffId: member })?.end_time ?? ''
    if (end <= month.from || isSamePerson(who.id, userOf(member))) return []
    const leaving = leavingThatCounts(member, kind, month)
    if (leaving) return leaving.division_id === division.id ? memberOf(member, { ...month, to: leaving.until }) : []
    return present.includes(member) ? memberOf(member, span) : []
  })
}

const ofTeam = (who: Who, span: Span, level?: number) =>
  sorted(membersFor(who, 'team_member_subsidy', span, level), trained, forMember)
const ofDepartment = (who: Who, span: Span, level?: number) =>
  sorted(membersFor(who, 'departmental_subsidy', span, level), soldEnough, forSales)

/** Whether everybody in a division has sold enough: for each who has, its leader gets the subsidy. */
export function hasReachedTarget(leader: Who, span: Span) {
  const { completed, unfinished } = ofDepartment(leader, span, partnerLevels.manager)
  return completed.length > 0 && !unfinished.length
}

/** What a month has brought so far, in cents. `level` is for accounts that have ended since. */
export function subsidyOf(who: Who, span: Span, level?: number) {
  const customers = ofCustomers(progressOf(who.id, span)).have
  const team = ofTeam(who, span, level).amounts.have
  const department = ofDepartment(who, span, level).amounts.have
  return { customers, team, department, total: customers + team + department }
}

/** What a leader gets for a member, whose staff id it names. */
export interface MemberPart {
  member: string
  cents: number
}
const partsOf = ({ completed }: { completed: SubsidyMemberProgress[] }, cents: number): MemberPart[] =>
  completed.map(({ user_id: member }) => ({ member, cents }))

/** By whose sales a leader earns, and by whose training: some of that can still come to nothing. */
export const sellersFor = (who: Who, span: Span, level: number) => partsOf(ofDepartment(who, span, level), forSales)
export function traineesFor(who: Who, span: Span, level: number) {
  const parts = partsOf(ofTeam(who, span, level), forMember)
  const unsure = parts.filter(({ member }) => isUnsure(userOf(member), span))
  return { unsure, certain: parts.filter((part) => !unsure.includes(part)) }
}
export const hasSoldEnough = (partnerId: string, span: Span) => !missingSales(salesOf(partnerId, span))

export const subsidyKey = ({ staffId }: Pick<Who, 'staffId'>, { from }: Span) =>
  `subsidy of ${staffId} for ${from.slice(0, 7)}`

/** A month is paid as a whole when it is over, or never. Until that is settled it stays open. */
export function outcomeOf(who: Pick<Who, 'staffId'>, span: Span) {
  if (booked('earn by subsidy', subsidyKey(who, span)).some(({ state }) => state !== moneyStates.returned))
    return 'paid'
  const isSettled = (partnerAccount(who)?.open_month ?? never) > span.from.slice(0, 7)
  return span.to < now() && isSettled ? 'lost' : 'open'
}
const broughtNothing = (who: Who, span: Span) => outcomeOf(who, span) === 'lost'

/** Nobody earns more by a month that is over, nor without an open account. */
export const canEarn = (who: Who, until: string) => until >= now() && isPartner(who)

/** Nobody is promised what isn't paid to them as things stand. */
function lacking(who: Who, { from, to }: Span) {
  if (to < now()) return {}
  const account = partnerAccount(who)
  if (!account) return { lacks: '开通合伙人后才发放补贴' }
  if (account.end_time <= from) return { lacks: '合伙人权益已到期，续期后才发放补贴' }
  const lacks = isPartner(who) && lackOf(who)
  return lacks ? { lacks } : {}
}

function shownAmounts(who: Who, span: Span, { have, open }: Amounts): SubsidyAmounts {
  return {
    have_obtained: yuan(broughtNothing(who, span) ? 0 : have),
    unattained: yuan(canEarn(who, span.to) ? open : 0),
    ...lacking(who, span),
  }
}

const shownProgress = ({ key, target, count, earned, rate }: Progress, isLost = false): SubsidyIndicatorProgress => ({
  indicator_name: indicatorNames[key],
  value_key: key,
  completed_quantity: count,
  number_indicators: target,
  completion_rate: rate,
  subsidy_amount: yuan(indicatorCents[key]),
  amount_obtained: yuan(isLost ? 0 : earned),
})

function sumsOf(who: Who, span: Span, level?: number): GuaranteedSubsidy {
  const { customers, team, department, total } = broughtNothing(who, span)
    ? { customers: 0, team: 0, department: 0, total: 0 }
    : subsidyOf(who, span, level)
  return {
    total_subsidy: yuan(total),
    customer_service_subsidy: yuan(customers),
    team_member_training_subsidy: yuan(team),
    departmental_performance_subsidy: yuan(department),
    ...lacking(who, span),
  }
}

type Info = Pick<SubsidyDetails, 'subsidy_info' | 'indicator_info'>

const infoOf: Record<SubsidyKind, (who: Who, span: Span, level?: number) => Info> = {
  customer_subsidy(who, span) {
    const progress = progressOf(who.id, span)
    const isLost = broughtNothing(who, span)
    return {
      subsidy_info: shownAmounts(who, span, ofCustomers(progress)),
      indicator_info: progress.map((one) => shownProgress(one, isLost)),
    }
  },
  team_member_subsidy(who, span, level) {
    const { amounts, ...members } = ofTeam(who, span, level)
    return { subsidy_info: shownAmounts(who, span, amounts), indicator_info: members }
  },
  departmental_subsidy(who, span, level) {
    const { amounts, ...members } = ofDepartment(who, span, level)
    return {
      subsidy_info: shownAmounts(who, span, amounts),
      indicator_info: { ...members, target_performance: departmentTarget },
    }
  },
}

interface Month {
  /** Of the partner, before the month has raised it; months of long ago don't say. */
  level?: number
  sums: GuaranteedSubsidy
  info: Record<SubsidyKind, Info>
}

const write = ({ staffId }: Who, { from }: Span, month: Month) =>
  db.run('INSERT OR REPLACE INTO settled_months VALUES (?, ?, ?)', staffId, from.slice(0, 7), JSON.stringify(month))

/** Keeps how a month was settled: its customers and members can be others' before somebody looks at it again. */
export function keepMonth(who: Who, span: Span, level: number) {
  const info = Object.fromEntries(subsidyKinds.map(({ kind }) => [kind, infoOf[kind](who, span, level)]))
  write(who, span, { level, sums: sumsOf(who, span, level), info } as Month)
}

export function keptMonth({ staffId }: Who, { from, to }: Span) {
  const kept = db.one<{ shown: string }>(
    'SELECT shown FROM settled_months WHERE staff_id = ? AND month = ?',
    staffId,
    from.slice(0, 7),
  )
  // A clock that was moved back brings the month again.
  return kept && to < now() ? (JSON.parse(kept.shown) as Month) : undefined
}

type OfMembers = Exclude<SubsidyDetails['indicator_info'], unknown[]>

/** Goods were sent back after a month was settled: a member may have done less in it. */
export function countAnew(who: Who, span: Span, member: string) {
  const month = keptMonth(who, span)
  if (!month) return
  const { sums, info } = month
  const changed = memberOf(member, span)
  function count(kind: SubsidyKind, isDone: (one: SubsidyMemberProgress) => boolean, cents: number) {
    const { completed, unfinished, ...more } = info[kind].indicator_info as OfMembers
    const team = [...completed, ...unfinished].map((one) => (one.user_id === member ? changed : one))
    const { amounts, ...members } = sorted(team, isDone, cents)
    info[kind] = { subsidy_info: shownAmounts(who, span, amounts), indicator_info: { ...more, ...members } }
    return yuan(amounts.have)
  }
  sums.team_member_training_subsidy = count('team_member_subsidy', trained, forMember)
  sums.departmental_performance_subsidy = count('departmental_subsidy', soldEnough, forSales)
  const parts = [
    sums.customer_service_subsidy,
    sums.team_member_training_subsidy,
    sums.departmental_performance_subsidy,
  ]
  sums.total_subsidy = yuan(parts.reduce((sum, part) => sum + centsOf(part), 0))
  write(who, span, month)
}

endpoint('GET /indicator_statistics/query_guaranteed_subsidy', { for: 'user' }, (caller, sent) => {
  const [who, span] = [whose(caller, sent.staff_id), monthSpan(sent.year_month)]
  return keptMonth(who, span)?.sums ?? sumsOf(who, span)
})

endpoint('GET /indicator_statistics/query_guaranteed_subsidy_details', { for: 'user' }, (caller, sent) => {
  const [who, span] = [whose(caller, sent.staff_id), monthSpan(sent.year_month)]
  const kind = subsidyKinds.find((one) => one.kind === sent.subsidyt_type)?.kind ?? 'customer_subsidy'
  const info = keptMonth(who, span)?.info[kind] ?? infoOf[kind](who, span)
  return { ...info, start_date_time: span.from, stop_date_time: span.to }
})

/** What the month still asks for, with what today has brought. */
endpoint('GET /indicator_statistics/query_today_pending_targets', { for: 'user' }, (caller) => {
  const span = monthSpan()
  const month = progressOf(caller.id, span)
  const ofToday = progressOf(caller.id, { from: `${today()} 00:00:00`, to: `${today()} 23:59:59` })
  const open = month.filter(({ rate }) => rate < 100)
  return {
    have_obtained: yuan(ofToday.reduce((sum, { earned }) => sum + earned, 0)),
    unattained: yuan(canEarn(caller, span.to) ? ofCustomers(month).open : 0),
    ...lacking(caller, span),
    list: open.map((one) => shownProgress(one)),
  }
})

/** Leads to the month's indicators, which open by this title. */
standingCard('indicators', (caller) => {
  if (!isPartner(caller)) return
  const { month } = monthSpan()
  return {
    about: month,
    title: cardTitles.indicators,
    task_content: `${Number(month.slice(5))}月的保底补贴指标已经下达，共${indicators.length}项。打开看看每一项还差多少。`,
    profile_picture: '/static/images/employees/visit_icon_07.png',
    button_name: '去确认',
    button_path: '/pages/tabBar/mineIndex',
    result_verification_method: '1',
  }
})

/** Once a week, and after the month's indicators were looked at: both lead to the same. */
standingCard('todayTargets', (caller) => {
  if (!isPartner(caller) || isWaiting(caller.id, 'indicators')) return
  const open = progressOf(caller.id, monthSpan()).filter(({ rate }) => rate < 100).length
  return (
    open > 0 && {
      about: offeredEvery('7d', caller.id, 'todayTargets'),
      title: `本月还有${open}项客户服务指标`,
      task_content: `看看今天可以完成哪几项。${lackOf(caller) || '满100分时次月发放补贴'}。`,
      profile_picture: '/static/images/pages_mine/rw.png',
      button_name: '去看看',
      button_path: '/pages_mine/minimumSubsidy/todayServiceTarget',
      result_verification_method: '1',
    }
  )
})

/** By a part of the name, or by the whole number: that one lies sealed. */
const fits = "(name LIKE ? ESCAPE '\\' OR phone_mark = ?)"
const searched = (words: unknown): Value[] => [containing(words), fingerprint(searchedPerson(text(words)))]

interface CustomerSums {
  customer_id: string
  customer_name: string
  customer_phone: string
  customer_avatar: string
  completed: number
  unfinished: number
}
const customerColumns =
  'customers.id AS customer_id, name AS customer_name, phone_star AS customer_phone, avatar AS customer_avatar'

/** What was met in a month that ended without subsidy is expected no more. */
const isExpected = (who: Who, from: string) => !broughtNothing(who, monthSpan(from.slice(0, 7)))

endpoint('POST /tarvoPartner/public/query_worker_customer_subsidy_detail', { for: 'user' }, (caller, sent) => {
  const [from, to] = [text(sent.start_date_time), text(sent.stop_date_time)]
  const who = whoseCustomers(caller, sent.staff_id)
  const rows = db.all<CustomerSums>(
    `SELECT ${customerColumns},
       coalesce(sum(CASE WHEN completion_status = ${stepStates.done} AND completion_time BETWEEN max(?, joined_time) AND ? THEN subsidy_cents END), 0) AS completed,
       coalesce(sum(CASE WHEN completion_status <> ${stepStates.done} THEN subsidy_cents END), 0) AS unfinished
     FROM customers JOIN customer_steps ON customer_steps.customer_id = customers.id
     WHERE partner_id = ? AND standing = 'kept' AND joined_time <= ? AND ${fits}
     GROUP BY customers.id ORDER BY completed DESC, joined_time DESC`,
    from,
    to,
    who.id,
    to,
    ...searched(sent.search_criteria),
  )
  const [isOpen, isAhead] = [isExpected(who, from), canEarn(who, to)]
  return rows.map(({ completed, unfinished, ...customer }): CustomerSubsidySummary => ({
    ...customer,
    completed: yuan(isOpen ? completed : 0),
    unfinished: yuan(isAhead ? unfinished : 0),
  }))
})

endpoint('POST /tarvoPartner/public/query_customer_subsidy_records_by_partner', { for: 'user' }, (caller, sent) => {
  const { step } = indicators.find(({ key }) => key === sent.subsidy_dimension_id) ?? refuse('没有这个指标。', 400)
  const who = whoseCustomers(caller, sent.staff_id)
  const found = page<Omit<CustomerSubsidyRecord, 'subsidy_amount'> & { cents: number }>(
    sent,
    `SELECT customer_steps.id, ${customerColumns}, completion_time, subsidy_cents AS cents, description
     FROM ${stepsDone} AND subsidy_dimension_id_name = ? AND ${fits}
     ORDER BY completion_time DESC, customer_steps.id`,
    who.id,
    text(sent.start_date_time),
    text(sent.stop_date_time),
    step,
    ...searched(sent.keyword),
  )
  return {
    ...found,
    records: found.records.map(({ cents, ...record }): CustomerSubsidyRecord => ({
      ...record,
      subsidy_amount: yuan(isExpected(who, record.completion_time) ? cents : 0),
    })),
  }
})
