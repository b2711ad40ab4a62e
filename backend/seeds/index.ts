import { importAll } from '../core/importAll'
import { operator } from '../core/operator'
import { refill } from '../core/schema'
import { removeFiles } from '../records/files/files'
import { giveBackPayouts } from '../records/money/payouts'
import { tellStories } from './story'

await importAll(import.meta.dirname)

export const seed = tellStories

operator('POST reset', 'Forgets everything and begins with the seeds again, with dates around now.', () => {
  refill(seed)
  giveBackPayouts()
  removeFiles()
})
