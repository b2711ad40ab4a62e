import type { OpenedPage, PageParameters, PlainPage } from '../../../contract/pageParameters'
import { pagePaths } from '../../../contract/pages'
import { pageFor } from '../../../contract/tasks/firstVersion'

/** A page, by its route name, with what it is opened with. Notifications lead by it, cards by an address. */
export type Road =
  [page: PlainPage, query?: undefined] | { [Name in OpenedPage]: [page: Name, query: PageParameters[Name]] }[OpenedPage]

/** The address to which a road leads. */
export function pathOf([page, query = {}]: Road) {
  const given = Object.entries(query).filter(([, value]) => value !== undefined)
  const fields = new URLSearchParams(given.map(([name, value]) => [name, `${value}`]))
  return `${pagePaths.get(page)}${fields.size ? `?${fields}` : ''}`
}

type TaskPage = Parameters<typeof pageFor>[1]
/** The road to a task's page, for its version of the work. */
export const roadFor = <Page extends TaskPage>(
  task: Parameters<typeof pageFor>[0],
  page: Page,
  query: PageParameters[Page],
) => [pageFor(task, page), query] as Road
export const pathFor = <Page extends TaskPage>(...given: Parameters<typeof roadFor<Page>>) => pathOf(roadFor(...given))
