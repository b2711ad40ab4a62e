import { pagePaths, type PageName } from '../../../contract/pages'
import { pageFor } from '../../../contract/tasks/firstVersion'

/** A page, by its route name, with what it is opened with. Notifications lead by it, cards by an address. */
export type Road = [page: PageName, query?: Record<string, string | number>]

/** The address to which a road leads. */
export function pathOf([page, query = {}]: Road) {
  const fields = new URLSearchParams(Object.entries(query).map(([name, value]) => [name, `${value}`]))
  return `${pagePaths.get(page)}${fields.size ? `?${fields}` : ''}`
}

/** The address of a task's page, for its version of the work. */
export const pathFor = (...[task, page, query]: [...Parameters<typeof pageFor>, Road[1]]) =>
  pathOf([pageFor(task, page), query])
