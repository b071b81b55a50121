import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import type { TestServer } from '../sample/server/testing/getTestServer'
import { startBackEndForPage } from './support/startBackEndForPage'
import { findWordCenter } from './support/selectWords'
import { useTestPage } from './support/useTestPage'

const dictionary = useTestPage('dictionary')

const entry = (page: Page) => page.locator('.learners-dictionary')
const title = (page: Page) => entry(page).first().locator('.title-word-text')
const reference = (page: Page, word: string) =>
  entry(page).locator('.cross-ref-link', { hasText: word }).first()

interface Opened {
  page: Page
  server: TestServer
}

async function openPage(look = '', prepare?: (opened: Opened) => Promise<void>): Promise<Opened> {
  const context = await dictionary.browser.newContext({ serviceWorkers: 'block' })
  const page = await context.newPage()
  const opened = { page, server: await startBackEndForPage(page, dictionary.url) }
  await prepare?.(opened)
  await opened.page.goto(`${dictionary.url}?${look}`)
  return opened
}

async function select(page: Page, word: string, expected: string): Promise<void> {
  const { x, y } = await findWordCenter(page, '.lines', word)
  await page.mouse.dblclick(x, y)
  await expect.poll(async () => (await title(page).allTextContents()).join('')).toBe(expected)
}

test('the dictionary answers without the server, and tells more with it', async () => {
  const { page, server } = await openPage()
  await select(page, 'lanterns', 'lantern')
  await server.call('setReachable', { isReachable: false })
  await page.reload()
  await select(page, 'lanterns', 'lantern')
  const more = page.getByRole('button', { name: 'Show more >' })
  expect(await more.count()).toBe(0)

  await server.call('setReachable', { isReachable: true })
  await more.click()
  await reference(page, 'lighthouse').waitFor()
  const body = page.locator('.look-up-body')
  await page.setViewportSize({ width: 1000, height: 300 })
  await body.evaluate((element) => element.scrollTo(0, 1000))
  await entry(page)
    .getByText('see also')
    .click({ position: { x: 30, y: 10 } })
  await reference(page, 'lighthouse').click()
  await expect.poll(() => title(page).textContent()).toBe('lighthouse')
  expect(await body.evaluate(({ scrollTop }) => scrollTop)).toBe(0)
  await page.context().close()
})

/** The file map comes last. */
async function isOnDevice(): Promise<boolean> {
  try {
    const publications = await (await navigator.storage.getDirectory()).getDirectoryHandle('publications')
    const folder = await publications.getDirectoryHandle('learners-short')
    return Boolean(await folder.getFileHandle('publication.json'))
  } catch {
    return false
  }
}

test('a download that was cut off ends by itself', async () => {
  let files = 0
  const { page, server } = await openPage('', async (opened) => {
    await opened.page.route(/files\/learners-short\/(?!publication)/, async (route) => {
      files += 1
      if (files === 25) await opened.server.call('setReachable', { isReachable: false })
      await route.continue()
    })
  })
  await page.locator('.offline-bar.offline').waitFor()
  expect(await page.evaluate(isOnDevice)).toBe(false)
  await server.call('setReachable', { isReachable: true })
  await expect.poll(() => page.evaluate(isOnDevice)).toBe(true)
  await server.call('setReachable', { isReachable: false })
  await page.reload()
  await select(page, 'lanterns', 'lantern')
  await page.context().close()
})

test('nothing in an entry runs', async () => {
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
  await select(page, 'tall', 'tall')
  await page.getByRole('button', { name: 'Show more >' }).click()
  await entry(page).getByText('here').first().click()
  expect(await page.evaluate(() => 'evil' in window)).toBe(false)
  await reference(page, 'captain').click()
  await expect.poll(() => title(page).textContent()).toBe('captain')
  await page.context().close()
})

test.each(['brand=qor&theme=LIGHT&language=en', 'brand=vorla&theme=NIGHT&language=fa'])(
  'an entry fits into every window and leaves the selected word in sight: %s',
  async (look) => {
    const { page } = await openPage(look)
    for (const width of [390, 768, 1400]) {
      await page.setViewportSize({ width, height: 900 })
      await select(page, 'hung', 'hang')
      const word = await findWordCenter(page, '.lines', 'hung')
      const isCovered = await page.evaluate(
        ({ x, y }) => Boolean(document.elementFromPoint(x, y)?.closest('.v-overlay')),
        word,
      )
      expect(isCovered).toBe(false)
      await page.locator('.more-link').click()
      await entry(page).getByText('hang on', { exact: true }).waitFor()
      expect(await page.evaluate(() => document.documentElement.scrollWidth)).toBeLessThanOrEqual(width)
      const isWhole = await page
        .locator('.look-up-body')
        .evaluate(({ scrollWidth, clientWidth }) => scrollWidth <= clientWidth)
      expect(isWhole).toBe(true)
      await page.locator('.look-up-header button').click()
      await entry(page).waitFor({ state: 'detached' })
    }
    await page.context().close()
  },
)
