/*
 * Sets the entry fees, leaves one application undecided, and lets the sample merchants and talents
 * respond. Each part is a callback given to story or happened, the latter with how long ago it
 * took place.
 */
import { entryFeeSetting, usualEntryFees } from '../../contract/merchants'
import { before } from '../core/clock'
import { db } from '../core/database'
import { newId } from '../core/ids'
import { applyAsMerchant } from '../records/merchants/entry'
import { createUser, userByPhone } from '../records/people/users'
import { letSamplesAnswer } from '../records/tasks/sampleMerchants'
import { letSampleWork } from '../records/tasks/sampleTalents'
import { neighbours } from './home'
import { happened, story } from './story'
import { callerOf } from './tasks'

/** What becoming a merchant costs. */
story(() => {
  for (const [config_key, config_value] of Object.entries(usualEntryFees)) {
    db.insert('configuration', { id: newId(), ...entryFeeSetting, config_key, config_value })
  }
})

/** Somebody who has applied to publish tasks and waits for the audit. */
story(() => {
  const [phone, name] = ['13800000021', '顾明远']
  // The account is 20 days old and the application 3 hours. The caller who applies is built from
  // the id that createUser returns, so the user comes first.
  const id = createUser({ phone, realname: name, staff: { create_time: before('20d') } })
  const applicant = callerOf({ id })
  happened('3h', () =>
    applyAsMerchant(applicant, {
      entry_type: 0,
      name,
      contact_number: phone,
      company_address: '杭州市西湖区文三路90号',
      id_number: '330106198809123117',
      id_number_front_url: '/static/images/pages_task/id_card_front.png',
      id_number_contrary_url: '/static/images/pages_task/id_card_back.png',
      brief_introduction: '开文具店，想请人拍新品的使用视频。',
    }),
  )
})

happened('0s', letSamplesAnswer)
// Phones are looked up inside the callback, so these accounts need to exist only when it runs.
happened('0s', () => Object.values(neighbours).forEach((phone) => letSampleWork(userByPhone(phone)!.id)))
