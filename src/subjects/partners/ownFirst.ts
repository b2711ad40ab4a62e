/** What stands beside money that leaders get for their members, while their own indicators aren't met. */
export const ownFirst = '您自己的指标满100分才发放'
