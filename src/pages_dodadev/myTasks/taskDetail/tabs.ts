import { promotionKinds as kinds } from '@contract/goods/promotion'
import { isIn } from '@contract/states'
import { atWork, takeStates as states, type TakeState } from '@contract/tasks/takes'

/** `jumpType` of the page. */
export const tabs = { requirements: 1, materials: 2, feedback: 3, settlement: 4 } as const

const names = [
  { value: tabs.requirements, text: '反馈要求' },
  { value: tabs.materials, text: '已选素材' },
  { value: tabs.feedback, text: '反馈信息' },
  { value: tabs.settlement, text: '结算明细' },
]

/** Only who works with a copy of somebody else chooses materials, and only work that is handed in earns. */
export const tabsOf = (kind: string, status: TakeState) =>
  names.filter(({ value }) => {
    if (value === tabs.materials) return kind === kinds.clips
    return value !== tabs.settlement || !isIn([...atWork, states.failed], status)
  })
