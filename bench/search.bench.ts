/*
 * Checks the search from two sides: the speed and size of direct requests to the server, and the
 * number of requests that the application sends. The first test needs no page, and talks to a back
 * end of its own. The second one uses countRequests to compare two ways into a book.
 */
import type { Page, Request } from 'playwright-core'
import { expect, test } from 'vitest'
import { desktop } from '../journeys/support/desktop'
import { startBackEndForPage } from '../journeys/support/startBackEndForPage'
import { useApplication } from '../journeys/support/useApplication'
import { getTestServer } from '../sample/server/testing/getTestServer'
import { isNetworkIdle } from './read/opening'
import { getFastestTime } from './support/getFastestTime'
import { checkLimits } from './support/checkLimits'

const application = useApplication()

const BOOKS = 10
const WORDS = 100_000

/** Counts the requests to the server until the text of a book appears, without those for images. */
async function countRequests(page: Page, open: () => Promise<unknown>): Promise<number> {
  // Late requests of the page that is already open would otherwise be counted as part of the
  // opening.
  await page.waitForFunction(isNetworkIdle)
  const requests: string[] = []
  const addRequest = (request: Request): void => {
    const isCounted = request.url().includes('/server/') && request.resourceType() !== 'image'
    if (isCounted) requests.push(request.url())
  }
  page.on('request', addRequest)
  await open()
  await page.locator('.book-scroll-block [data-ww]').first().waitFor()
  page.off('request', addRequest)
  return requests.length
}

test('a search in a million words is fast, and its response is small', async () => {
  const { origin } = new URL(application.url)
  const backEndId = await getTestServer(origin).startNewBackEnd()
  // The id ties the calls below to the new back end. The function search sends the same id as a
  // cookie, so that it reaches the books that are added here.
  const server = getTestServer(origin, backEndId)
  for (let seed = 1; seed <= BOOKS; seed += 1) {
    await server.call('addBook', { words: WORDS, chapters: 40, seed, isListed: true })
  }
  const search = async (text: string): Promise<string> => {
    const query = new URLSearchParams({ language: 'en', text })
    const url = `${origin}/server/rest/publications/searchText?${query}`
    return (await fetch(url, { headers: { cookie: `sample-server=${backEndId}` } })).text()
  }
  // Makes sure first that the search gives a real result, because an error response could also be
  // quick and small.
  expect(JSON.parse(await search('the chair'))).toMatchObject({ books: expect.any(Number) })
  checkLimits([
    [
      'Time to search a million words for "the chair", in ms',
      await getFastestTime(() => search('the chair')),
      100,
    ],
    ['Size of the response for "the", in KB', (await search('the')).length / 1000, 40],
  ])
})

test('opening a found passage needs one request more than opening its book, and fast typing causes one search', async () => {
  const page = await application.newPage(desktop)
  await startBackEndForPage(page, application.url)
  await page.goto(application.url)
  const cover = page.locator('.library-item', { hasText: 'The Weather Library' }).first()
  const fromCover = await countRequests(page, () => cover.locator('.book-image-box').click())

  const other = await application.open('#/search/', desktop)
  let searches = 0
  other.on('request', (request) => {
    // Matches a search whose text starts with u, so a request for an unfinished word counts, too.
    if (/searchText.*text=u/.test(request.url())) searches += 1
  })
  await other.locator('input[name=searchInput]').pressSequentially('umbrellas!', { delay: 30 })
  const passage = other.locator('.found-book', { hasText: 'The Weather Library' }).locator('.found-passage')
  await passage.waitFor()
  // Copied before the click, so that searches after the typing don't count.
  const searchesWhileTyping = searches
  const fromPassage = await countRequests(other, () => passage.click())
  // If the cover causes 6 requests and the passage 7, the second figure is 1.
  checkLimits([
    ['Search requests for ten characters that are typed quickly', searchesWhileTyping, 1],
    ['Additional requests to open a passage, compared with a cover', fromPassage - fromCover, 1],
  ])
})
