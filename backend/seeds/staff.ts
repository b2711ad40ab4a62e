/*
 * Sets up three customer service agents, on duty, frozen and gone, and two banned accounts, one
 * kept from signing in and one from publishing. The agents' roles and working dates come from
 * grants and period. The bans carry the first agent's name, and the accounts other than that
 * agent's are created by newcomer just before they are used.
 */
import { agentRoles, agentStates } from '../../contract/people/agents'
import { roles, type RoleId } from '../../contract/people/roles'
import { after, before, type Duration } from '../core/clock'
import { addMerchant } from '../records/merchants/merchants'
import { ban } from '../records/people/bans'
import { createAgent } from '../records/people/customerService'
import { createUser } from '../records/people/users'
import { people } from './people'
import { story } from './story'

/** Customer service, and accounts that it has banned. */

const newcomer = (phone: string, realname: string, joined: Duration) =>
  createUser({ phone, realname, staff: { create_time: before(joined) } })

/**
 * Each role gets a row whether held or not, with state 1 or null telling them apart. grants([])
 * therefore still returns the full list, all with null.
 */
const grants = (held: readonly RoleId[]) =>
  agentRoles.map((role_id) => ({
    role_id,
    state: held.includes(role_id) ? 1 : null,
    money: 50,
    simultaneous_singular: 10,
    lowest_singular: 10,
    highest_singular: 100,
  }))

/**
 * Keeps the first ten characters, the date without the time. An until of '0d' makes today the last
 * day.
 */
const period = (from: Duration, until: Duration) => ({
  work_start_time: before(from).slice(0, 10),
  work_end_time: after(until).slice(0, 10),
})

story(() => {
  createAgent(people.agent.id, { state: agentStates.onDuty, ...period('480d', '250d') }, grants(agentRoles), 'KF0018')
  createAgent(
    newcomer('13800000041', '罗佳', '420d'),
    { state: agentStates.frozen, ...period('300d', '65d') },
    grants([roles.taskAudit, roles.reports]),
    'KF0016',
  )
  createAgent(
    newcomer('13800000042', '沈文博', '600d'),
    { state: agentStates.left, ...period('580d', '0d') },
    grants([]),
    'KF0009',
  )

  // The ban began a day ago and has six to go, seven days in all.
  ban(newcomer('13800000043', '钱小伟', '45d'), 'signing in', {
    start_time_sealing: before('1d'),
    end_time_sealing: after('6d'),
    reason_for_suspension: '多次提交他人的截图冒充自己的工作结果。',
    sealing_operation_name: people.agent.realname,
  })

  const shop = newcomer('13800000044', '方岚', '150d')
  // The merchant takes the user's id, and the ban below names the same one.
  addMerchant({
    id: shop,
    create_time: before('140d'),
    entry_type: 1,
    name: '方岚',
    contact_number: '13800000044',
    company_name: '杭州岚记食品有限公司',
    company_address: '杭州市拱墅区丽水路58号',
    merchant_nickname: '岚记点心',
  })
  ban(shop, 'publishing', {
    start_time_sealing: before('2d'),
    end_time_sealing: after('12d'),
    reason_for_suspension: '要求达人先垫付货款，再拒绝结算。',
    sealing_operation_name: people.agent.realname,
  })
})
