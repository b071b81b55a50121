/*
 * Measures how quickly the library shows its first card and how much it renders with a large
 * catalogue. The timing tests share one visit sequence: a first load, a reload, then a book and
 * the way back. They keep the fastest times of several visits and compare two setups with each
 * other. The remaining tests count cards, or patch Vue and Vuex objects inside the page so that
 * renderings and filter runs leave performance marks. A patch only sees what happens after it is
 * installed, so its place in the order of steps matters.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import type { ComponentInternalInstance, VNode } from 'vue'
import type { RootStore } from '@/core/readerStore'
import { desktop } from '../journeys/support/desktop'
import { getStore } from '../journeys/support/getStore'
import { startBackEndForPage } from '../journeys/support/startBackEndForPage'
import { useApplication } from '../journeys/support/useApplication'
import type { TestServer } from '../sample/server/testing/getTestServer'

const application = useApplication()

const ATTEMPTS = 3
/** The additional time for each REST response, in ms. */
const DELAY = 300
const RECORDS = 5000
const CARD = '.library-item'

/** The times until the first card of the library appears, in ms. */
interface VisitTimes {
  /** For a new user. */
  first: number
  /** After a reload. */
  later: number
  /** After a book was open. */
  back: number
}

/** Runs in the page. Adds the performance mark "firstCard" when the first card appears. */
const markFirstCard = (card: string): void => {
  // The observer stops at the first card, so each page load has at most one mark. The init script
  // runs again after a reload, which gives the new document its own mark.
  const observer = new MutationObserver(() => {
    if (!document.querySelector(card)) return
    observer.disconnect()
    performance.mark('firstCard')
  })
  observer.observe(document, { childList: true, subtree: true })
}

async function getFirstCardTime(page: Page): Promise<number> {
  // The function returns undefined until the mark exists, and that keeps the wait going. The start
  // time of a mark counts from the start of the navigation, so it includes loading the page.
  const mark = await page.waitForFunction(() => performance.getEntriesByName('firstCard')[0]?.startTime)
  return (await mark.jsonValue()) ?? NaN
}

/** Goes back to the library. Returns the time until the first card appears, in ms. */
const measureReturn = (page: Page): Promise<number> =>
  page.evaluate(async (card) => {
    // Changing the hash doesn't load a new document, so there is no new "firstCard" mark and the
    // time is taken directly.
    const start = performance.now()
    location.hash = '#/library/'
    // If a card were still in the document at this point, the loop would end at once and the time
    // would be close to zero.
    while (!document.querySelector(card)) await new Promise(requestAnimationFrame)
    return performance.now() - start
  }, CARD)

/** Opens the library as a new user, reloads it, opens a book and returns. Each visit has its own back end. */
async function visitLibrary(
  prepare: (server: TestServer) => Promise<unknown>,
): Promise<{ times: VisitTimes; page: Page }> {
  const page = await application.newPage(desktop)
  const server = await startBackEndForPage(page, application.url)
  // The preparation comes before the page is opened, so a delay or a large catalogue already
  // affects the first requests.
  await prepare(server)
  const book = await server.call('addBook', { words: 2000, chapters: 2, isListed: true })
  await page.addInitScript(markFirstCard, CARD)

  await page.goto(application.url)
  const first = await getFirstCardTime(page)
  await page.reload()
  const later = await getFirstCardTime(page)
  await page.evaluate((id) => void (location.hash = `#/${id}/`), book)
  // The book has to be visible before the return is measured; otherwise the hash could change back
  // before the book had opened.
  await page.locator('.meta-info').waitFor()
  return { times: { first, later, back: await measureReturn(page) }, page }
}

/** Returns the fastest times of several visits. */
async function measureVisits(prepare: (server: TestServer) => Promise<unknown>): Promise<VisitTimes> {
  // Infinity lets the first attempt replace each value. The minimum is taken separately for each
  // time, so the three results can come from different attempts.
  const best: VisitTimes = { first: Infinity, later: Infinity, back: Infinity }
  for (let attempt = 0; attempt < ATTEMPTS; attempt += 1) {
    const { times, page } = await visitLibrary(prepare)
    // Closing the context ends the page of this attempt before the next one starts, so it can't
    // compete for resources.
    await page.context().close()
    for (const name of ['first', 'later', 'back'] as const) best[name] = Math.min(best[name], times[name])
  }
  return best
}

const useSampleBooks = async (): Promise<void> => undefined
const useLargeCatalogue = (server: TestServer) => server.call('generateCatalogue', { count: RECORDS })

test('the first card of the library appears after few requests in a row', async () => {
  const direct = await measureVisits(useSampleBooks)
  const delayed = await measureVisits((server) =>
    server.call('intercept', { url: '/server/rest', delay: DELAY }),
  )
  const limits: VisitTimes = { first: 4.5, later: 3.5, back: 0.5 }
  const names = { first: 'for a new user', later: 'after a reload', back: 'after closing a book' }
  const failedNames = (['first', 'later', 'back'] as const).filter((name) => {
    // Requests in parallel share one delay, while requests that wait for each other add up. With
    // 600 ms directly and 1,800 ms delayed, the result is 1,200 / 300 = 4 requests in a row.
    const requestsInRow = (delayed[name] - direct[name]) / DELAY
    const time = Math.round(direct[name])
    console.log(
      `First card ${names[name]}: ${time} ms and ${requestsInRow.toFixed(1)} requests in a row (at most ${limits[name]})`,
    )
    // The negated comparison also reports NaN as a failure, which `requestsInRow > limit` would
    // let pass.
    return !(requestsInRow <= limits[name])
  })
  expect(failedNames).toEqual([])
})

test('a large library renders only some of its cards', async () => {
  const { page } = await visitLibrary(useLargeCatalogue)
  const rows = await page.locator('.publication-wrapper').all()
  const counts = await Promise.all(rows.map((row) => row.locator(CARD).count()))
  console.log(`Cards in the rows of ${RECORDS} records: ${counts.join(', ')} (at most 20)`)
  expect(Math.max(...counts)).toBeLessThanOrEqual(20)
  // Without enough rows, the check above would prove little: for no rows at all, Math.max returns
  // -Infinity, which is below the limit.
  expect(counts.length).toBeGreaterThan(5)
})

test('returning from a book to a large library is fast', async () => {
  // The elements of the array are awaited in order, so the two series of visits don't slow each
  // other down.
  const [small, large] = [await measureVisits(useSampleBooks), await measureVisits(useLargeCatalogue)]
  const ratio = large.back / small.back
  console.log(
    `First card after closing a book: ${Math.round(small.back)} ms; with ${RECORDS} records, ${ratio.toFixed(1)} times as long (at most 5)`,
  )
  // The ratio varies between 2.5 and 4.5 from run to run.
  expect(ratio).toBeLessThanOrEqual(5)
})

/** Runs in the page. Adds the performance mark "toolbarRendered" each time Vue renders the toolbar. */
const markToolbarRenderings = (): void => {
  const findToolbar = (node: VNode): ComponentInternalInstance | undefined => {
    if (node.component?.type.name === 'ApplicationToolbar') return node.component
    // The children of a node can also be a text or an object with slots. Only arrays contain nodes
    // to search.
    const children = Array.isArray(node.children) ? (node.children as VNode[]) : []
    // What a component has rendered is in its subTree, so the search continues there and not in
    // the children passed to it.
    const inner = node.component ? [node.component.subTree] : children
    for (const child of inner) {
      const found = findToolbar(child)
      if (found) return found
    }
    return undefined
  }
  // Vue keeps the root node of the rendered tree in this property of the container.
  const host = document.querySelector('#application') as unknown as { _vnode: VNode }
  const toolbar = findToolbar(host._vnode)
  // Without this error, a toolbar that wasn't found would count as zero renderings, and the test
  // would pass.
  if (!toolbar) throw new Error('The toolbar was not found')
  let { subTree } = toolbar
  // Vue assigns a new subTree whenever it renders the component again, so the setter sees each
  // rendering. The getter has to return the latest tree, because Vue compares the next one with
  // it.
  Object.defineProperty(toolbar, 'subTree', {
    get: () => subTree,
    set: (newSubTree: VNode) => {
      subTree = newSubTree
      performance.mark('toolbarRendered')
    },
  })
}

test('the toolbar is not rendered again while the narration plays', async () => {
  const page = await application.open('#/the-tall-chair/')
  await page.getByRole('button', { name: 'Play book' }).click()
  await page.locator('.scrubber .highlighter').waitFor()
  // Installed once a word is highlighted, so renderings caused by starting the narration aren't
  // counted.
  await page.evaluate(markToolbarRenderings)
  await page.waitForTimeout(10_000)
  const renderings = await page.evaluate(() => performance.getEntriesByName('toolbarRendered').length)
  console.log(`Toolbar rendered in 10 s of narration: ${renderings} times (at most 0)`)
  expect(renderings).toBe(0)
})

/**
 * Runs in the page. Adds the performance mark "filterRun" each time a filter counts its results. It only has an effect
 * on pages that are opened afterwards.
 */
const markFilterRuns = (store: RootStore): void => {
  const markRuns = (getters: object): object =>
    new Proxy(getters, {
      // Reading the getter leaves no mark; only calling the function that it returns does. Other
      // getters pass through unchanged.
      get(target, key) {
        const value = Reflect.get(target, key)
        if (key !== 'LibraryStore/getFilterProps') return value
        return (...args: unknown[]) => {
          performance.mark('filterRun')
          return value(...args)
        }
      },
    })
  // Vuex replaces the getters whenever a module is registered, so the new ones need the marks, too.
  let getters = markRuns(store.getters)
  Object.defineProperty(store, 'getters', {
    get: () => getters,
    set: (newGetters: object) => (getters = markRuns(newGetters)),
  })
}

test('a category page of a large library renders few cards, and its filter counts the results once for each change', async () => {
  const page = await application.newPage(desktop)
  const server = await startBackEndForPage(page, application.url)
  await useLargeCatalogue(server)
  await page.goto(application.url)
  await page.locator(CARD).first().waitFor()
  await (await getStore(page)).evaluate(markFilterRuns)
  await page.locator('.category-link').first().click()
  const card = page.locator('.publication-category-item')
  await card.first().waitFor()
  const cards = await card.count()
  console.log(`Cards of a category page of ${RECORDS} records: ${cards} (at most 15)`)

  await page.locator('.further-filters-opener').click()
  const filter = page.getByText('With audio').first()
  await filter.waitFor()
  // Opening the category page and its filters may have left marks already. Clearing them here
  // limits the count to the click that follows.
  await page.evaluate(() => performance.clearMarks('filterRun'))
  await filter.click()
  // The chips show that the change has reached the page, so the marks are read only after that.
  await page.locator('.library-filter-chips').waitFor()
  const runs = await page.evaluate(() => performance.getEntriesByName('filterRun').length)
  console.log(`Counts of the results for one change of the filter: ${runs} (at most 1)`)
  expect(cards).toBeLessThanOrEqual(15)
  // Zero would fail, too, which reveals that the getter is no longer used or the marks no longer
  // work.
  expect(runs).toBe(1)
})
