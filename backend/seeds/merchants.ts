import { db } from '../core/database'
import { newId } from '../core/ids'
import { userByPhone } from '../records/people/users'
import { letSamplesAnswer } from '../records/tasks/sampleMerchants'
import { letSampleWork } from '../records/tasks/sampleTalents'
import { neighbours } from './home'
import { happened, story } from './story'

/** What becoming a merchant costs. */
story(() => {
  for (const [config_key, config_value] of [
    ['individual', '100'],
    ['company', '200'],
  ] as const) {
    db.insert('configuration', { id: newId(), type: '3', name: '入驻费用', config_key, config_value })
  }
})

happened('0s', letSamplesAnswer)
happened('0s', () => Object.values(neighbours).forEach((phone) => letSampleWork(userByPhone(phone)!.id)))
