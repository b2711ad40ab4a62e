/** When a month's subsidy comes. */
export const whenPaid = '*提示：指标进度完成100分时，次月1-3号发放收益；指标里的订单还能退货的，16号发放。'
/** What stands beside the sum that a leader reads of the members of a division. */
export const membersPart = '成员佣金合计，不计入您的收入'
/** What stands beside money that leaders get for their members, while their own indicators aren't met. */
export const ownFirst = '您自己的指标满100分才发放'
