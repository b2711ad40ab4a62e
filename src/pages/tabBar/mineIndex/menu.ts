import type { Merchant } from '@contract/merchants'
import { agentRoles, agentStates } from '@contract/people/agents'
import type { CustomerServiceAgent, PendingCounts } from '@contract/people/mine'
import { roles, type RoleId } from '@contract/people/roles'
import type { PlainPage } from '@contract/pageParameters'
import { isAdmitted } from '@/subjects/merchants/merchantEntry'

/** What the menu depends on. A record is absent until it has been found. */
export interface Standing {
  /** Comma-joined role ids. */
  roleId?: string
  agent?: Pick<CustomerServiceAgent, 'state'>
  merchant?: Pick<Merchant, 'state' | 'tmp_state'>
}

export const holds = ({ roleId = '' }: Standing, role: RoleId) => roleId.split(',').includes(role)

/** Whoever is trusted with any part of the customer service has their work there. */
export const servesOthers = (who: Standing) => agentRoles.some((role) => holds(who, role))

/** On duty in the platform's customer service. */
export const isAgent = (who: Standing) =>
  servesOthers(who) && !!who.agent && Number(who.agent.state) === agentStates.onDuty

export const isMerchant = (who: Standing) => holds(who, roles.merchant) && !!who.merchant && isAdmitted(who.merchant)

interface Entry {
  text: string
  icon: string
  /** The page behind it; the others find their page when they are tapped. */
  route?: PlainPage
  badge?: keyof PendingCounts
  shownTo?: (who: Standing) => boolean
}

const entries = [
  { text: '发布动态', icon: 'publish_dynamic', route: 'publishPost' },
  { text: '上传照片', icon: 'photo_upload', route: 'privacyQuadrant' },
  { text: 'Tarvo学堂', icon: 'study', route: 'schoolIndex' },
  { text: '我的部门', icon: 'department' },
  { text: '我加入的部门', icon: 'add_department_member' },
  {
    text: '运营中心',
    icon: 'operations',
    route: 'customerServiceManagementOperation',
    badge: 'operation',
    shownTo: (who) => holds(who, roles.operations),
  },
  {
    text: '客服中心',
    icon: 'customerService',
    route: 'customerServiceCenter',
    badge: 'service',
    shownTo: isAgent,
  },
  { text: 'zu商家', icon: 'tasks', badge: 'taskCentre', shownTo: isMerchant },
  { text: '帮助与反馈', icon: 'feedbacks', route: 'problemIndex' },
] as const satisfies Entry[]

type EntryText = (typeof entries)[number]['text']
/** Those that find their page when they are tapped. */
export type AskingText = Exclude<(typeof entries)[number], { route: PlainPage }>['text']
export type MenuEntry = Entry & { text: EntryText }

export const menuFor = (who: Standing): MenuEntry[] =>
  (entries as readonly MenuEntry[]).filter(({ shownTo }) => !shownTo || shownTo(who))

export function badgeText(count: unknown) {
  const number = Number(count)
  return number > 99 ? '99+' : number > 0 ? `${number}` : ''
}
