import { text } from '../../core/read'

/**
 * Photos of identity cards and licences lie apart. They end with the account, so nothing else may be shown from there:
 * work that was paid would be gone, too.
 */
export const paperFolder = 'papers'
export const liesWithPapers = (address: string) =>
  [`upFiles/${paperFolder}/`, '/../'].some((way) => asAsked(address).includes(way))

/** "upFiles/%70apers/", "upFiles//papers/" and "upFiles/./papers/" lead there, too. So may whatever goes a step back. */
const asAsked = (address: string) =>
  address
    .replace(/%([\da-f]{2})/gi, (_, code: string) => String.fromCharCode(parseInt(code, 16)))
    .replace(/\/(\.?\/)+/g, '/')

/** By what a page says that it uploads. The picture of the shop comes with the papers, and is for everybody. */
export const isPaper = ({ tableName, attributionId }: { tableName?: unknown; attributionId?: unknown }) =>
  text(tableName) === 'file_rwsjrzb' && !text(attributionId).endsWith('avatar')
