/*
 * Checks the page table, the route names and the picture paths against the files on disk and
 * against each other. The sources of the app and its back end are read once, as text, when the
 * module loads; later tests search them for names and paths by pattern. Offenders are gathered in
 * a list that is compared with the expected one, so that a failure prints their names. Minimum
 * counts beside some checks catch a pattern that has stopped matching, which would otherwise pass
 * with nothing to complain about.
 */
import { existsSync, readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { describe, expect, it } from 'vitest'
import { byFolder, pageNames, pagePaths } from '@contract/pages'
import { entryPage, isTabPage, pages, pageTable, resolvePath, tabBar } from './pageTable'

const root = join(import.meta.dirname, '../..')
/**
 * Paths are relative to the folder being read, so the filter drops a dev folder only at its top.
 * Test files are dropped too: names that occur only in them aren't checked.
 */
const texts = ['src', 'backend'].flatMap((folder) =>
  readdirSync(join(root, folder), { recursive: true, encoding: 'utf8' })
    .filter((file) => /\.(ts|vue)$/.test(file) && !/^dev\/|\.test\.ts$/.test(file))
    .map((file) => readFileSync(join(root, folder, file), 'utf8')),
)
/** What the app and its back end name in this form. */
const found = (pattern: RegExp) => [
  ...new Set(texts.flatMap((text) => [...text.matchAll(pattern)].map(([, name]) => name!))),
]

/**
 * Gives the second and later occurrences, so ['a', 'b', 'a'] yields ['a'] and a list without
 * repeats yields nothing.
 */
const doubles = (names: string[]) => names.filter((name, at) => names.indexOf(name) !== at)

describe('page table', () => {
  it('holds each page once, the entry page and the tabs among them', () => {
    // Two folders may hold files of the same name, so folder and name are compared together.
    expect(doubles(byFolder(pages).map(({ folder, name }) => folder + name))).toEqual([])
    expect([entryPage, ...tabBar.map((tab) => tab.path)].filter((path) => !pageTable.has(path))).toEqual([])
  })

  it.each([
    ['/pages/tabBar/circle', { statusText: 'black', root: true, pullDownRefresh: true, bounce: 'none' }],
    ['/components/rudMarkdownPopup/index', { statusText: 'white', transparent: true, swipeBack: 'none' }],
    ['/pages_boss/zeroBuyRanking', { statusText: 'white', pullDownRefresh: true, refreshStyle: 'dark' }],
    ['/pages_mine/applyForHelp/add', { statusText: 'black', scroll: false }],
    ['/pages_circle/circleFriendDetails', { statusText: 'black' }],
  ])('gives %s its own window', (path, window) => {
    // The whole window is compared: a setting too many fails just as a missing one does.
    expect(pageTable.get(path)?.window).toEqual(window)
  })

  const fileOf = (path: string) => join(root, 'src', `${path}.vue`)

  it('has a file for each page', () => {
    expect([...pageTable.keys()].filter((path) => !existsSync(fileOf(resolvePath(path))))).toEqual([])
  })

  it('calls a page what its own bar will call it, so that the title stays while the page loads', () => {
    // Reads only a literal title. In a bound `:title` a colon stands where the pattern wants a
    // space, so such a page gives undefined and drops out of the comparison.
    const barOf = (path: string) => readFileSync(fileOf(path), 'utf8').match(/<PageBar(?: [^>]*)? title="([^"]+)"/)?.[1]
    const titled = [...pageTable.values()].filter(({ path, title }) => title && existsSync(fileOf(path)))
    const told = titled.map(({ path, title }) => ({ path, title, bar: barOf(path) })).filter(({ bar }) => bar)
    expect(told.length).toBeGreaterThan(50)
    expect(told.filter(({ title, bar }) => title !== bar)).toEqual([])
  })

  it('lets every page be pulled down that has something to do then', () => {
    // The pages whose window can't be pulled down. None of them may call onPullDownRefresh, as its
    // handler would wait for a gesture that the window doesn't offer.
    const deaf = [...pageTable.values()]
      .filter(({ path, window }) => !window.pullDownRefresh && existsSync(fileOf(path)))
      .map(({ path }) => path)
    expect(deaf.length).toBeGreaterThan(100)
    expect(deaf.filter((path) => readFileSync(fileOf(path), 'utf8').includes('onPullDownRefresh('))).toEqual([])
  })

  // The last part of a path doesn't make a tab, as the two bossMyStore pages show, and neither
  // does lying in the tabBar folder, as savemoneyIndex shows.
  it.each([
    ['/pages/tabBar/bossMyStore', true],
    ['/pages_boss/bossMyStore', false],
    ['/pages/tabBar/savemoneyIndex', false],
  ])('%s is a tab: %s', (path, tab) => expect(isTabPage(path)).toBe(tab))
})

describe('route names', () => {
  it('lead to a page, except those of pages that are gone', () => {
    const lost = [...pagePaths].filter(([, path]) => !pageTable.has(resolvePath(path))).map(([name]) => name)
    // The list is exact in both directions: a further name that loses its page fails, and so does
    // one of these once its page exists. Sorting makes the text independent of the order of the
    // routes.
    expect(lost.sort().join(' ')).toBe(
      'addPeopleGroups anonymity anonymityContent anonymityDetail anonymityName chat createGroup ' +
        'groupList interactiveMessages notification profile space-personal spaceMsg',
    )
  })

  it('stand for one page each', () => {
    // Unlike in the page table, the name alone has to be unique here, because a route is opened by
    // its name without the folder.
    expect(doubles(byFolder(pageNames).map(({ name }) => name))).toEqual([])
  })

  it.each([
    // Of pages whose files have the same name, the one that servers mean.
    ['addAddress', '/pages_space/luckyDraw/receiving/addAddress/index'],
    ['addBankCard', '/pages_mine/cash-withdrawal/addBankCard'],
    ['bossMyStore', '/pages/tabBar/bossMyStore'],
    ['myTeam', '/pages_boss/myTeam'],
    ['schoolIndex', '/pages_mine/school/index'],
    // The old task hall lives on in the search.
    ['dodadevIndex', '/pages_dodadev/dodadevSearch/index'],
    ['myTasksDetails', '/pages_dodadev/myTasks/details'],
    ['Loading', ''],
    ['home', ''],
  ])('%s opens %s', (name, path) => {
    expect(resolvePath(pagePaths.get(name) ?? '')).toBe(path)
  })

  it('that buttons and messages name are known, and so are their pages', () => {
    // Finds a name only if it is a literal in single quotes and the first key of the object; a
    // computed name goes unchecked.
    const names = found(/\$Router\.\w+\(\{\s*name: '([^']+)'/g)
    // A path has to begin right after a quote and end before a quote or a question mark:
    // '/pages_boss/myTeam?id=1' gives /pages_boss/myTeam, while a template with an inserted part
    // in its path isn't taken.
    const paths = found(/['"`](\/pages(?:_\w+)?\/[\w/-]+[\w-])(?=['"`?])/g)
    expect([names.length, paths.length].every((count) => count > 10)).toBe(true)
    // The steps of an approval lead there once a server describes such a page.
    expect(names.filter((name) => !pageTable.has(resolvePath(pagePaths.get(name) ?? '')))).toEqual(['auditDetail'])
    // The one that stands for an outside app.
    expect(paths.filter((path) => !pageTable.has(resolvePath(path)))).toEqual([
      '/pages_function/office/assetAnalysis/toolbox',
    ])

    // A tab that is opened as a page doesn't open, nor does a page as a tab.
    const isTab = (name: string) => isTabPage(resolvePath(pagePaths.get(name) ?? name))
    // Holds route names and literal paths side by side. For a path the lookup by name finds
    // nothing, so isTab takes the text itself as the path.
    const asPages = found(/(?:\b(?:navigate|redirect)To\(|\$Router\.(?:push|replace)\(\{\s*name: )'([^'?]+)/g)
    const asTabs = found(/(?:\bswitchTab\(|\$Router\.pushTab\(\{\s*name: )'([^'?]+)/g)
    expect([asPages.length, asTabs.length].every(Boolean)).toBe(true)
    expect([asPages.filter(isTab), asTabs.filter((name) => !isTab(name))]).toEqual([[], []])
  })
})

it('finds the pictures that pages and messages name', () => {
  // The extension is part of the pattern, so a picture whose file name is put together at run time
  // isn't looked for.
  const pictures = found(/(\/static\/images\/[\w/.-]+\.\w+)/g)
  expect(pictures.length).toBeGreaterThan(100)
  expect(pictures.filter((picture) => !existsSync(join(root, 'public', picture)))).toEqual([])
})
