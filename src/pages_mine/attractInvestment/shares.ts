/** In percent, as they are typed. */
export interface Shares {
  investment_commission_percentage: string
  expert_commission: string
}

/**
 * The template turns a number 0 into '0', so a share of zero passes and only an empty one is
 * reported.
 */
export const checkShares = ({ investment_commission_percentage: mine, expert_commission: theirs }: Shares) => ({
  investment_commission_percentage: !`${mine}` && '请输入商务提成',
  expert_commission: !`${theirs}` && '请输入达人佣金',
})
