import { text } from '../../core/read'

/**
 * Photos of identity cards and licences lie apart. They end with the account, so nothing else may be shown from there:
 * work that was paid would be gone, too.
 */
export const paperFolder = 'papers'
export const liesWithPapers = (address: string) => address.includes(`upFiles/${paperFolder}/`)

/** By what a page says that it uploads. The picture of the shop comes with the papers, and is for everybody. */
export const isPaper = ({ tableName, attributionId }: { tableName?: unknown; attributionId?: unknown }) =>
  text(tableName) === 'file_rwsjrzb' && !text(attributionId).endsWith('avatar')
