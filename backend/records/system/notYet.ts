import { endpoint, notYet } from '../../core/endpoint'

/**
 * What nobody has yet, since there is no way to it so far. Whoever builds one of them answers its line from a
 * record and takes it away here.
 */
// Nobody counts what users do for their daily rewards.
endpoint('GET /daily/tasks/setMyTasks', { for: 'everybody' }, () => null)

notYet(
  'GET /message/sysSms/pageList',
  'GET /message/sysSms/template',
  'POST /lottery/list',
  'POST /lottery/user/list',
  'POST /message/sysSms/isHaveRead',
)
