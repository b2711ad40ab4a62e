/*
 * Lists the published versions with their notes and tells an installed app whether an update is on
 * offer. The list is stored in the database, while the offer is a variable that the operator's
 * command replaces and the update check reads. A command with a type above 0 and a version also
 * adds to the list.
 */
import type { AppVersionInfo, AppVersionRecord } from '../../../contract/system'
import { now } from '../../core/clock'
import { db } from '../../core/database'
import { endpoint, refuse } from '../../core/endpoint'
import { newId } from '../../core/ids'
import { withTheData } from '../../core/memory'
import { operator } from '../../core/operator'
import { page, text, whole } from '../../core/read'
import { schema } from '../../core/schema'

/** The versions that have been published, with their release notes. */
schema('versions', [
  `CREATE TABLE app_versions (
    id TEXT PRIMARY KEY,
    version TEXT NOT NULL UNIQUE,
    description TEXT NOT NULL,
    create_time TEXT NOT NULL
  ) STRICT`,
])

/**
 * The version is unique, so offering the same one again keeps the first notes and time.
 */
export const publishVersion = (version: string, description: string) =>
  db.run('INSERT OR IGNORE INTO app_versions VALUES (?, ?, ?, ?)', newId(), version, description, now())

endpoint('GET /appversion/versionList', { for: 'everybody' }, (_, sent) =>
  page<AppVersionRecord>(sent, 'SELECT * FROM app_versions ORDER BY create_time DESC, id DESC'),
)
endpoint(
  'GET /appversion/versionInfo',
  { for: 'everybody' },
  (_, sent) =>
    db.one<AppVersionRecord>('SELECT * FROM app_versions WHERE id = ?', text(sent.id)) ?? refuse('没有找到该版本。'),
)

/** The version on offer; the operator plays a new release with it. */
const nothing: AppVersionInfo = { type: 0, version: '', description: '', hotUpdate: 0, apkUrl: '', appMarketplace: '' }
/**
 * Lives in memory only: after a restart nothing is on offer until the operator posts again.
 */
let offered = nothing
withTheData(() => (offered = nothing))

/**
 * Numeric comparison puts 1.10.0 above 1.9.9, because 10 is more than 9. Equal versions aren't
 * newer.
 */
const isNewer = (version: string, than: string) => version.localeCompare(than, undefined, { numeric: true }) > 0

endpoint('GET /system/sysAppVersion/updateVersion', { for: 'everybody' }, (_caller, sent) => {
  const installed = [text(sent.version), text(sent.wgtVersion)]
  // Both the app and its resources have to be older. Otherwise a copy with type 0 goes out, which
  // leaves the shared offer as it is for others.
  return installed.every((version) => isNewer(offered.version, version)) ? offered : { ...offered, type: 0 }
})

operator(
  'POST version',
  'Offers an app update: {"version": "2.0.0", "type": 1, "description": "…", "hotUpdate": 0, "apkUrl": "…", "appMarketplace": "brands, joined by commas"}. Type 2 forces it, 0 ends the offer.',
  (sent) => {
    // Replaces the whole offer, so a field left out doesn't carry over from the one before.
    offered = {
      type: whole(sent.type, 1),
      version: text(sent.version),
      description: text(sent.description),
      hotUpdate: whole(sent.hotUpdate),
      apkUrl: text(sent.apkUrl),
      appMarketplace: text(sent.appMarketplace),
    }
    // A test version is nobody's yet.
    if (offered.type > 0 && offered.version) publishVersion(offered.version, offered.description)
    return offered
  },
)
