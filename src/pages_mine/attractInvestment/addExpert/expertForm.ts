/*
 * Turns an influencer's record into what the form edits, names what is still missing, and turns
 * the form back into what is sent. typedOf joins province, city and district into one area, and
 * sentOf splits it again. checks belongs before sentOf, which converts without judging.
 */
import { isAccountUid, videoPlatform } from '@contract/distribution/platforms'
import type { Expert, ExpertForm } from '@contract/distribution/experts'

/** What the page that has opened the form can't go on without. */
export const wants = { uid: 1, parcel: 2 } as const

/** Province, city and district by their names, joined by ",". */
export type Typed = Omit<ExpertForm, 'platform' | 'province' | 'city' | 'region' | 'address'> & {
  /**
   * Empty until a platform is picked.
   */
  platform: number | ''
  area: string
}

/**
 * A function, so that each form gets an object of its own and typing in one doesn't change the
 * next.
 */
export const blank = (): Typed => ({
  platform: '',
  uid: '',
  talent_nickname: '',
  daren_account: '',
  expert_phone_number: '',
  celebrity_wechat: '',
  starting_date_cooperation: '',
  recipient_name: '',
  delivery_phone_number: '',
  area: '',
  detailed_address: '',
})

/**
 * Empty for an unknown platform. The message about the account then lacks its noun, but without a
 * platform the one about the platform comes first.
 */
export const accountLabel = (platform: number | '') => videoPlatform(platform)?.account ?? ''

/** What is missing, in the order of the form. */
export function checks(form: Typed, wanted: number) {
  // Where the account doubles as the UID nothing is asked for, as sentOf fills it in.
  const needsUid = wanted === wants.uid && !isAccountUid(form.platform)
  const parcel = wanted === wants.parcel
  // Each field holds its message, or false when it is in order.
  return {
    platform: !form.platform && '请选择达人所属平台',
    uid: needsUid && !form.uid && '请输入达人UID',
    talent_nickname: !form.talent_nickname && '请输入达人昵称',
    daren_account: !form.daren_account && `请输入${accountLabel(form.platform)}`,
    starting_date_cooperation: !form.starting_date_cooperation && '请选择合作起始日期',
    recipient_name: parcel && !form.recipient_name && '请输入收货人',
    delivery_phone_number: parcel && !form.delivery_phone_number && '请输入收货电话',
    area: parcel && !form.area && '请选择所在地区',
    detailed_address: parcel && !form.detailed_address && '请输入详细地址',
  }
}

/**
 * Fields are picked by name because sentOf spreads the whole form: whatever else were kept here,
 * such as the old address, would travel along.
 */
export function typedOf({ province, city, region, ...expert }: Expert): Typed {
  const { platform, uid, talent_nickname, daren_account, expert_phone_number, celebrity_wechat } = expert
  const { starting_date_cooperation, recipient_name, delivery_phone_number, detailed_address } = expert
  // area is filled only when all three names are known; with a gap in it the form asks for the
  // area anew.
  return {
    platform,
    uid,
    talent_nickname,
    daren_account,
    expert_phone_number,
    celebrity_wechat,
    starting_date_cooperation,
    recipient_name,
    delivery_phone_number,
    detailed_address,
    area: province && city && region ? [province, city, region].join() : '',
  }
}

/**
 * Number('') is 0, so an unpicked platform must have been stopped by checks. On platforms whose
 * account is the UID, an older uid is replaced by the account.
 */
export function sentOf({ area, ...form }: Typed): ExpertForm {
  // ''.split(',') gives [''], so the defaults fill city and region; otherwise address would
  // contain "undefined".
  const [province = '', city = '', region = ''] = area.split(',')
  return {
    ...form,
    platform: Number(form.platform),
    uid: isAccountUid(form.platform) ? form.daren_account : form.uid,
    province,
    city,
    region,
    address: province + city + region + form.detailed_address,
  }
}
