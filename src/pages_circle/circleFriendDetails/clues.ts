/*
 * Turns a customer's activity records into lines with a picture, a text and sometimes a state.
 * lineOf handles one record by its active_type, and clueLines puts the withdrawn total in front
 * and drops records that gave no line.
 */
import type { CustomerClue } from '@contract/customers/activity'

const packet = '/static/images/pages_function/clue_01.png'

/**
 * Looked up by join_status. A status that isn't a key here gives undefined, and the line then has
 * no state.
 */
const states = (clue: CustomerClue): Record<string, string> => ({
  unclaimed: '待领取',
  help: `还差${clue.left_hel_num ?? 0}人`,
  received: '已领取',
})

interface Line {
  picture: string
  text: string
  state?: string
  /** Friends are still missing. */
  missing?: boolean
}

function lineOf(clue: CustomerClue): Line | undefined {
  if (clue.active_type === 'zero') {
    const { goods_image, name, help_num, need_help_num, help_status, join_status = '' } = clue
    // Number lets the status come as 1 or "1"; an absent one becomes NaN and counts as not done.
    const done = Number(help_status) === 1 ? '已完成' : ''
    return {
      picture: goods_image || packet,
      text: `参与“${name ?? ''}”零元购活动邀请任务(${help_num ?? 0}/${need_help_num ?? 0})${done}`,
      state: states(clue)[join_status],
      missing: join_status === 'help',
    }
  }
  if (clue.active_type !== 'red_packet') return
  return {
    picture: packet,
    text: `有${clue.amount ?? 0}元红包${Number(clue.withdrawal_status) === 1 ? '已提现' : '待提现'}`,
  }
}

/** What the customer has won and takes part in, as lines. Kinds that this version doesn't know are left out. */
export function clueLines({ list, total_withdrawn }: { list: CustomerClue[]; total_withdrawn?: string | number }) {
  // A total that is absent, zero or "0" gives no line, since Number makes it NaN or 0. "12.5"
  // gives "累计提现12.5元" as the first line.
  const withdrawn: Line[] = Number(total_withdrawn) ? [{ picture: packet, text: `累计提现${total_withdrawn}元` }] : []
  return [...withdrawn, ...list.map(lineOf).filter((line) => !!line)]
}
