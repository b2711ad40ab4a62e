/*
 * Gathers the seeds: importing the modules beside this one lets them register their stories, which
 * `seed` then tells. The operator's reset refills the tables with it, then removes the stored
 * files.
 */
import { importAll } from '../core/importAll'
import { isServedToOthers, operator } from '../core/operator'
import { refuse } from '../core/refuse'
import { refill } from '../core/schema'
import { removeFiles } from '../records/files/files'
import { tellStories } from './story'

await importAll(import.meta.dirname)

export const seed = tellStories

operator('POST reset', 'Forgets everything and begins with the seeds again, with dates around now.', () => {
  if (isServedToOthers())
    refuse('Real people use this app, and would lose all they have. To begin anew, stop it and delete its DATA_DIR.')
  refill(seed)
  removeFiles()
})
