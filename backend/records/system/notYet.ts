import { endpoint, notYet } from '../../core/endpoint'

/**
 * What nobody has yet, since there is no way to it so far. Whoever builds one of them answers its line from a
 * record and takes it away here.
 */
endpoint('GET /tarvoPartner/public/query_mine_team_group_info', { for: 'user' }, () => ({}))
endpoint('GET /tarvoPartner/public/query_mine_join_team_group_info', { for: 'user' }, () => null)
// Nobody counts what users do for their daily rewards.
endpoint('GET /daily/tasks/setMyTasks', { for: 'everybody' }, () => null)

notYet(
  'GET /message/sysSms/pageList',
  'GET /message/sysSms/template',
  'POST /lottery/list',
  'POST /lottery/user/list',
  'POST /message/sysSms/isHaveRead',
)
