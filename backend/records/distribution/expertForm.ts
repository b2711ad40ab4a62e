/*
 * Turns a raw request into the checked fields of an influencer's form, or stops at the first
 * refusal. Most text goes through one helper that strips whitespace and holds a length limit, and
 * phone numbers go through a second helper built on it. Platform and address are left out of the
 * result.
 */
import { expertLimits as limits, type ExpertForm } from '../../../contract/distribution/experts'
import { isAccountUid, videoPlatform } from '../../../contract/distribution/platforms'
import { isDay, today } from '../../core/clock'
import { needed, shortText, text } from '../../core/read'
import { refuse } from '../../core/refuse'

/**
 * Matches the empty string too, so a phone may be left blank, and fewer than 11 digits pass.
 */
const phoneForm = /^\d{0,11}$/

/** What the form holds, checked. Nothing else of a request counts. */
export function formOf(sent: Readonly<Record<string, unknown>>, platform: number) {
  // Blanks go before the length is measured, so 11 digits typed in three groups count as 11, not
  // 13.
  const typed = (name: string, label: string, most: number) => {
    const value = text(sent[name]).replace(/\s/g, '')
    return value.length > most ? refuse(`${label}最多${most}个字。`) : value
  }
  const phone = (name: string, label: string) => {
    const value = typed(name, label, 11)
    return phoneForm.test(value) ? value : refuse(`请输入正确的${label}。`)
  }
  const { account } = videoPlatform(platform) ?? refuse('请选择达人所属平台')
  const daren_account = needed(typed('daren_account', account, limits.daren_account), `请输入${account}`)
  const started = text(sent.starting_date_cooperation).slice(0, 10)
  // Compared as text; today still passes, tomorrow is refused.
  if (!isDay(started) || started > today()) refuse('请选择合作起始日期')
  // Where the account itself is the UID, a separately sent uid is ignored.
  return {
    daren_account,
    uid: isAccountUid(platform) ? daren_account : typed('uid', '达人UID', shortText),
    talent_nickname: needed(typed('talent_nickname', '达人昵称', limits.talent_nickname), '请输入达人昵称'),
    expert_phone_number: phone('expert_phone_number', '达人手机号'),
    celebrity_wechat: typed('celebrity_wechat', '达人微信号', limits.celebrity_wechat),
    starting_date_cooperation: started,
    recipient_name: typed('recipient_name', '收货人', limits.recipient_name),
    delivery_phone_number: phone('delivery_phone_number', '收货电话'),
    province: text(sent.province),
    city: text(sent.city),
    region: text(sent.region),
    detailed_address: text(sent.detailed_address).trim(),
  } satisfies Omit<ExpertForm, 'platform' | 'address'>
}
