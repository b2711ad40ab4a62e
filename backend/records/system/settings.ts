import { operator } from '../../../contract/operator'
import { endpoint, refuse } from '../../core/endpoint'
import { newId } from '../../core/ids'
import { text } from '../../core/read'
import { setting } from '../../core/setting'

/** The key of `contract/cipher`, handed to everybody who asks. */
export const encryptionString = setting('ENCRYPTION_STRING', 'tarvo-partner-app')

endpoint('GET /sys/common/getEncryptedString', { for: 'everybody' }, () => encryptionString)
endpoint('GET /sys/common/getUUID', { for: 'everybody' }, newId)

/** Pictures and names that the app takes from its servers. */
const globalVariables = {
  appLoginBg: setting('LOGIN_PICTURE', '/static/images/login/boot-page.png'),
  customerLogo: setting('CUSTOMER_LOGO', '/static/images/login/logo.png'),
  // Spelt the way the app asks for it.
  sytemTitle: 'Tarvo合伙',
}

endpoint('GET /global/sysGlobalVariable/public/queryAll', { for: 'everybody' }, () =>
  Object.entries(globalVariables).map(([code, value]) => ({ code, value })),
)

/** What the app asks for by its key. */
const configuration = new Map([
  // One name a slide, joined by commas.
  ['homepage_carousel_image', setting('HOME_SLIDES', 'header')],
  ['operator_name', setting('OPERATOR_NAME', operator.name)],
  // Empty where the one stays that the app was built with.
  ['operator_phone', setting('OPERATOR_PHONE', '')],
])

endpoint('GET /global/public/key/config', { for: 'everybody' }, (_caller, { config_key }) => ({
  config_value: configuration.get(text(config_key)) ?? refuse('没有这项配置。', 400),
}))
