import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import type { TestServer } from '../sample/server/testing/getTestServer'
import { startBackEndForPage } from './support/startBackEndForPage'
import { isPublicationDownloaded } from './support/isPublicationDownloaded'
import { findWordCenter } from './support/selectWords'
import { useTestPage } from './support/useTestPage'

const dictionary = useTestPage('dictionary')

const getEntry = (page: Page) => page.locator('.learners-dictionary')
const getEntryTitle = (page: Page) => getEntry(page).first().locator('.title-word-text')
const getCrossReference = (page: Page, word: string) =>
  getEntry(page).locator('.cross-ref-link', { hasText: word }).first()

interface OpenedPage {
  page: Page
  server: TestServer
}

/** `appearance` is the query of the URL, see `mountPage`. `prepare` runs before the page is loaded. */
async function openPage(
  appearance = '',
  prepare?: (opened: OpenedPage) => Promise<void>,
): Promise<OpenedPage> {
  const context = await dictionary.browser.newContext({ serviceWorkers: 'block' })
  const page = await context.newPage()
  const opened = { page, server: await startBackEndForPage(page, dictionary.url) }
  await prepare?.(opened)
  await opened.page.goto(`${dictionary.url}?${appearance}`)
  return opened
}

/** Selects a word and expects the dictionary to show the entry `expectedTitle`. */
async function lookUp(page: Page, word: string, expectedTitle: string): Promise<void> {
  const { x, y } = await findWordCenter(page, '.sample-text', word)
  await page.mouse.dblclick(x, y)
  await expect.poll(async () => (await getEntryTitle(page).allTextContents()).join('')).toBe(expectedTitle)
}

test('the offline dictionary shows short definitions without the server, and full ones with it', async () => {
  const { page, server } = await openPage()
  await lookUp(page, 'lanterns', 'lantern')
  await server.call('setReachable', { isReachable: false })
  await page.reload()
  await lookUp(page, 'lanterns', 'lantern')
  const showMore = page.getByRole('button', { name: 'Show more >' })
  expect(await showMore.count()).toBe(0)

  await server.call('setReachable', { isReachable: true })
  await showMore.click()
  await getCrossReference(page, 'lighthouse').waitFor()
  const dictionaryBody = page.locator('.look-up-body')
  await page.setViewportSize({ width: 1000, height: 300 })
  await dictionaryBody.evaluate((element) => element.scrollTo(0, 1000))
  await getEntry(page)
    .getByText('see also')
    .click({ position: { x: 30, y: 10 } })
  await getCrossReference(page, 'lighthouse').click()
  await expect.poll(() => getEntryTitle(page).textContent()).toBe('lighthouse')
  expect(await dictionaryBody.evaluate(({ scrollTop }) => scrollTop)).toBe(0)
  await page.context().close()
})

test('an interrupted download of the dictionary is completed automatically', async () => {
  let requestCount = 0
  const { page, server } = await openPage('', async (opened) => {
    await opened.page.route(/files\/learners-short\/(?!publication)/, async (route) => {
      requestCount += 1
      if (requestCount === 25) await opened.server.call('setReachable', { isReachable: false })
      await route.continue()
    })
  })
  await page.locator('.offline-bar.offline').waitFor()
  expect(await isPublicationDownloaded(page, 'learners-short')).toBe(false)
  await server.call('setReachable', { isReachable: true })
  await expect.poll(() => isPublicationDownloaded(page, 'learners-short')).toBe(true)
  await server.call('setReachable', { isReachable: false })
  await page.reload()
  await lookUp(page, 'lanterns', 'lantern')
  await page.context().close()
})

test('scripts in a dictionary entry do not run', async () => {
  const { page } = await openPage()
  await page.route('**/fulldefinition?*', async (route) => {
    if (!route.request().url().includes('word=tall')) return route.continue()
    const definition =
      '<script>evil = 1</script><img src="x" onerror="evil = 2"><a href="javascript:evil = 3">here</a>'
    const synonymsCrossRef = `<span class="cross-ref-link">captain</span> ${definition}`
    const definitionBlock = { termDefinition: [{ definition, synonymsCrossRef }] }
    const learnersTermInfo = { name: 'tall', PoS: 'adjective', definitionBlock }
    const found = { id: 'tall', dictionaryId: 'learners-full', learnersTermInfo }
    await route.fulfill({ json: { count: 1, definitions: [{ definition: [found] }] } })
  })
  await lookUp(page, 'tall', 'tall')
  await page.getByRole('button', { name: 'Show more >' }).click()
  await getEntry(page).getByText('here').first().click()
  expect(await page.evaluate(() => 'evil' in window)).toBe(false)
  await getCrossReference(page, 'captain').click()
  await expect.poll(() => getEntryTitle(page).textContent()).toBe('captain')
  await page.context().close()
})

test.each(['brand=qor&theme=LIGHT&language=en', 'brand=vorla&theme=NIGHT&language=fa'])(
  'a dictionary entry fits into the window and does not cover the selected word: %s',
  async (appearance) => {
    const { page } = await openPage(appearance)
    for (const width of [390, 768, 1400]) {
      await page.setViewportSize({ width, height: 900 })
      await lookUp(page, 'hung', 'hang')
      const word = await findWordCenter(page, '.sample-text', 'hung')
      const isCovered = await page.evaluate(
        ({ x, y }) => Boolean(document.elementFromPoint(x, y)?.closest('.v-overlay')),
        word,
      )
      expect(isCovered).toBe(false)
      await page.locator('.more-link').click()
      await getEntry(page).getByText('hang on', { exact: true }).waitFor()
      expect(await page.evaluate(() => document.documentElement.scrollWidth)).toBeLessThanOrEqual(width)
      const fitsIntoPopup = await page
        .locator('.look-up-body')
        .evaluate(({ scrollWidth, clientWidth }) => scrollWidth <= clientWidth)
      expect(fitsIntoPopup).toBe(true)
      await page.locator('.look-up-header button').click()
      await getEntry(page).waitFor({ state: 'detached' })
    }
    await page.context().close()
  },
)
