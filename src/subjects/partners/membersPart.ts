/** What stands beside the sum that a leader reads of the members of a division. */
export const membersPart = '成员佣金合计，不计入您的收入'
