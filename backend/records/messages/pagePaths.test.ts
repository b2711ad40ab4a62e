/*
 * Holds the path kept for each page name against the app's route table, so a changed route fails
 * here.
 */
import { expect, test } from 'vitest'
import { findRoute } from '../../../src/shell/routeTable'
import { paths } from './pagePaths'

test('cards lead by a page’s path to where notifications lead by its name', () => {
  const routes = Object.keys(paths).map((name) => [name, findRoute(name)?.path])
  expect(Object.fromEntries(routes)).toEqual(paths)
})
