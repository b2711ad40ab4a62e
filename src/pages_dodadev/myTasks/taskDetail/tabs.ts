import { promotionKinds as kinds } from '@contract/goods/promotion'
import { takeStates as states } from '@contract/tasks/takes'

/** `jumpType` of the page. */
export const tabs = { requirements: 1, materials: 2, feedback: 3, settlement: 4 } as const

const names = [
  { value: tabs.requirements, text: '反馈要求' },
  { value: tabs.materials, text: '已选素材' },
  { value: tabs.feedback, text: '反馈信息' },
  { value: tabs.settlement, text: '结算明细' },
]

/** The talent can still work on it: it was taken, or sent back to be improved. */
export const isOpen = (status: number) => status === states.accepted || status === states.returned

/** Only who works with a copy of somebody else chooses materials, and only work that is handed in earns. */
export const tabsOf = (kind: string, status: number) =>
  names.filter(({ value }) => {
    if (value === tabs.materials) return kind === kinds.clips
    return value !== tabs.settlement || !(isOpen(status) || status === states.failed)
  })
