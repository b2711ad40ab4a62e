import { bossWage } from '@contract/boss/wages'

interface Month {
  /** The days of work that are done, and those that can still be. */
  done: number
  ahead: number
  /** How many of the month's own tasks are open. */
  open: number
  /** The membership's last day in this month, and how many more renewing it would bring. */
  member?: { until: string; more: number }
}

/** What still stands between a BOSS member and the month's wage. */
export function whatIsLeft({ done, ahead, open, member }: Month) {
  const [missing, further] = [bossWage.days - done, Math.max(0, done - bossWage.days)]
  if (missing > ahead + (member?.more ?? 0)) return `本月已不够${bossWage.days}天，下月1号重新累计`
  if (missing > ahead) return `会员${member!.until}到期，续费后可继续累计到${bossWage.days}天`
  const sum = `${bossWage.base + further * bossWage.perFurtherDay}元`
  if (open) return `再完成${missing > 0 ? `${missing}日工作和` : ''}${open}项每月工作即可获得${sum}`
  if (missing > 0) return `再完成${missing}日工作即可获得保底工资${sum}`
  return ahead ? `每多工作1天，再得${bossWage.perFurtherDay}元` : '下月1号自动发放'
}
