import { entryFields, entryStates } from '../../../contract/merchants'
import { db } from '../../core/database'
import { whenClosing } from '../people/closing'
import { bannedUntil } from '../people/bans'
import { giveUp } from '../people/formerNumbers'
import { merchantRow } from './merchants'
import { removePapers } from './papers'

/** The pictures and numbers that only staff have read. */
const papers = entryFields.filter((field) => field !== 'entry_type')

/**
 * Finished work keeps its merchant, under no name. The identity number is free for a new entry, unless there is a bar
 * to pass by.
 */
whenClosing(({ id }) => {
  removePapers(id)
  const merchant = merchantRow(id)
  if (!merchant) return
  if (merchant.shown_name === null) return void db.remove('merchants', id)
  if (merchant.approved_number_print) giveUp(merchant.approved_number_print, id)
  db.update('merchants', id, {
    ...Object.fromEntries(papers.map((column) => [column, ''])),
    state: entryStates.approved,
    shown_name: '已注销商家',
    shown_avatar_url: '',
    id_number_print: null,
    ...(!bannedUntil(id, 'publishing') && { approved_number_print: null }),
  })
})
