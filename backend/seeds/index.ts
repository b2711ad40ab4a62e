import { operator } from '../core/operator'
import { refill } from '../core/schema'
import { removeFiles } from '../records/files'
import { seedCards } from './cards'
import { seedEvaluations } from './evaluations'
import { seedHome } from './home'
import { seedMoney } from './money'
import { seedNotifications } from './notifications'
import { seedPeople } from './people'
import { seedShop } from './shop'

/** The stories a new database begins with, each in a file of its own; a later one may build on those before it. */
const stories = [seedPeople, seedMoney, seedEvaluations, seedCards, seedNotifications, seedHome, seedShop]

export const seed = () => stories.forEach((tell) => tell())

operator('POST reset', 'Forgets everything and begins with the seeds again, with dates around now.', () => {
  refill(seed)
  removeFiles()
})
