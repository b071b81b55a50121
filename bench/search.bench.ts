import type { Page, Request } from 'playwright-core'
import { expect, test } from 'vitest'
import { giveServer } from '../journeys/support/giveServer'
import { useApplication } from '../journeys/support/useApplication'
import { testServer } from '../sample/server/testing/testServer'
import { isQuiet } from './read/opening'
import { fastest } from './support/fastest'
import { report } from './support/report'

const application = useApplication()

const BOOKS = 10
const WORDS = 100_000

/** Counts what is asked of the server until the text stands; pictures come when they like. */
async function countRequests(page: Page, open: () => Promise<unknown>): Promise<number> {
  await page.waitForFunction(isQuiet)
  const requests: string[] = []
  const note = (request: Request): void => {
    const isAsked = request.url().includes('/server/') && request.resourceType() !== 'image'
    if (isAsked) requests.push(request.url())
  }
  page.on('request', note)
  await open()
  await page.locator('.book-scroll-block [data-ww]').first().waitFor()
  page.off('request', note)
  return requests.length
}

test('a million words are searched at once, in a short answer', async () => {
  const { origin } = new URL(application.address)
  const room = await testServer(origin).freshServer()
  const server = testServer(origin, room)
  for (let seed = 1; seed <= BOOKS; seed += 1) {
    await server.call('addBook', { words: WORDS, chapters: 40, seed, isListed: true })
  }
  const search = async (text: string): Promise<string> => {
    const query = new URLSearchParams({ language: 'en', text })
    const address = `${origin}/server/rest/publications/searchText?${query}`
    return (await fetch(address, { headers: { cookie: `sample-server=${room}` } })).text()
  }
  expect(JSON.parse(await search('the chair'))).toMatchObject({ books: expect.any(Number) })
  report([
    ['Search for "the chair" in a million words, ms', await fastest(() => search('the chair')), 100],
    ['Answer to "the", KB', (await search('the')).length / 1000, 40],
  ])
})

test('a passage opens with one request more than its book, and quick letters ask once', async () => {
  const page = await application.newPage({ viewport: { width: 1400, height: 900 } })
  await giveServer(page, application.address)
  await page.goto(application.address)
  const cover = page.locator('.library-item', { hasText: 'The Weather Library' }).first()
  const fromCover = await countRequests(page, () => cover.locator('.book-image-box').click())

  const other = await application.open('#/search/', { viewport: { width: 1400, height: 900 } })
  let searches = 0
  other.on('request', (request) => {
    if (/searchText.*text=u/.test(request.url())) searches += 1
  })
  await other.locator('input[name=searchInput]').pressSequentially('umbrellas!', { delay: 30 })
  const passage = other.locator('.found-book', { hasText: 'The Weather Library' }).locator('.found-passage')
  await passage.waitFor()
  const asked = searches
  const fromPassage = await countRequests(other, () => passage.click())
  report([
    ['Search requests for ten quick letters', asked, 1],
    ['Requests from a passage to the text beyond those from a cover', fromPassage - fromCover, 1],
  ])
})
