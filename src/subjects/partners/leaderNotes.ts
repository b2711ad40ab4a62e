/** What stands beside the sum that a leader reads of the members of a division. */
export const membersPart = '成员佣金合计，不计入您的收入'
/** What stands beside money that leaders get for their members, while their own indicators aren't met. */
export const ownFirst = '您自己的指标满100分才发放'
