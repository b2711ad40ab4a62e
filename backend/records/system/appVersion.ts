import type { AppVersionInfo } from '../../../contract/system'
import { endpoint } from '../../core/endpoint'
import { operator } from '../../core/operator'
import { text, whole } from '../../core/read'

/** The version on offer; the operator plays a new release with it. */
let offered: AppVersionInfo = { type: 0, version: '', description: '', hotUpdate: 0, apkUrl: '', appMarketplace: '' }

const isNewer = (version: string, than: string) =>
  version.localeCompare(than, undefined, { numeric: true }) > 0

endpoint('GET /system/sysAppVersion/updateVersion', { for: 'everybody' }, (_caller, sent) => {
  const installed = [text(sent.version), text(sent.wgtVersion)]
  return installed.every((version) => isNewer(offered.version, version)) ? offered : { ...offered, type: 0 }
})

operator(
  'POST version',
  'Offers an app update: {"version": "2.0.0", "type": 1, "description": "…", "hotUpdate": 0, "apkUrl": "…"}. Type 2 forces it, 0 ends the offer.',
  (sent) =>
    (offered = {
      type: whole(sent.type, 1),
      version: text(sent.version),
      description: text(sent.description),
      hotUpdate: whole(sent.hotUpdate),
      apkUrl: text(sent.apkUrl),
      appMarketplace: text(sent.appMarketplace),
    }),
)
