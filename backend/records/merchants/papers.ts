/*
 * Finds the pictures of identity papers and licences that a user has uploaded, and removes them
 * when their account closes or a new entry replaces them. Both ways start from the user's own
 * uploads and end in one removal that goes through onceStored.
 */
import type { MerchantEntry } from '../../../contract/merchants'
import { db, onceStored } from '../../core/database'
import { schema } from '../../core/schema'
import { removeFile } from '../files/files'
import { wantedFile } from '../files/fileHost'
import { isPaper } from '../files/paperPlace'

/** They used to stay. */
schema('2026-12-24 16:48 papers', [{ name: 'papers of accounts that have closed', run: removeFormer }])

function removeFormer() {
  // A closed account is known only by the prefix of its phone.
  const closed = db.all<{ id: string }>("SELECT id FROM users WHERE phone LIKE '已注销%' -- reads all: once")
  closed.forEach(({ id }) => removePapers(id))
}

export const paperPictures = ['id_number_front_url', 'id_number_contrary_url', 'business_license_url'] as const

const papersOf = (userId: string) =>
  db
    .all<{ file_src: string; tableName: string; attributionId: string }>(
      `SELECT file_src, table_name AS tableName, attribution_id AS attributionId FROM files
       WHERE user_id = ? AND table_name = 'file_rwsjrzb'`,
      userId,
    )
    .filter(isPaper)
    .map(({ file_src }) => file_src)

const remove = (papers: string[]) => onceStored(() => papers.forEach(removeFile))

/** Those that were never sent in, too. */
export const removePapers = (userId: string) => remove(papersOf(userId))

/**
 * Cuts an address down to the stored path, from "upFiles/" on; an empty or foreign address has no
 * match and is looked up as ''.
 */
const placesIn = (entry: Partial<MerchantEntry>) =>
  paperPictures.map((field) => wantedFile(/upFiles\/.+$/.exec(entry[field] ?? '')?.[0] ?? '').path)

/** Removes what an entry shows no longer. Only the applicant's own: anybody's address can be typed there. */
export function removeReplaced(userId: string, before: Partial<MerchantEntry>, entry: MerchantEntry) {
  const stay = placesIn(entry)
  // Compares across all three fields, so a picture that merely moved from front to back stays.
  const gone = placesIn(before).filter((place) => place && !stay.includes(place))
  if (gone.length) remove(papersOf(userId).filter((paper) => gone.includes(paper)))
}
