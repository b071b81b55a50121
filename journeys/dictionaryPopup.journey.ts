import type { Page, Request } from 'playwright-core'
import { expect, test } from 'vitest'
import { getTestServer } from '../sample/server/testing/getTestServer'
import { getStore } from './support/getStore'
import { openOnTwoDevices } from './support/openOnTwoDevices'
import { phone } from './support/phone'
import {
  dragMouse,
  findWordCenter,
  readSelectedText,
  selectWithFinger,
  selectWithMouse,
} from './support/selectWords'
import { signInNewUser } from './support/signInNewUser'
import { useApplication } from './support/useApplication'

const application = useApplication()
const desktop = { viewport: { width: 1400, height: 900 } }
const BOOK = 'the-tall-chair'

const lookup = (page: Page) => page.locator('.popup-dictionary')
const readLookup = async (page: Page): Promise<string> =>
  (await lookup(page).locator('.lookup-words').allInnerTexts()).join('')

async function openBook(page: Page, id = BOOK): Promise<void> {
  await page.goto(`${application.url}#/${id}/`)
  await page.locator('.selection-borders').waitFor({ state: 'attached' })
}

async function chooseLanguage(page: Page, filter: string): Promise<void> {
  await lookup(page).locator('.translate-block').click()
  await page.locator('.translate-popup input').fill(filter)
  await page.locator('.lang-list-item').click()
  await page.locator('.translate-popup').waitFor({ state: 'detached' })
}

const readMarked = async (page: Page): Promise<string> =>
  (await page.locator('[data-annotation-id]').allTextContents()).join('')

/** Gives what the card of the new note says. */
async function createNote(page: Page): Promise<string> {
  await lookup(page).getByRole('button', { name: 'Create note' }).click()
  await lookup(page).waitFor({ state: 'detached' })
  await page.locator('.context-menu-content').waitFor({ state: 'detached' })
  await expect.poll(() => readSelectedText(page)).toBe('')
  await expect.poll(() => readMarked(page)).not.toBe('')
  await page.locator('[data-annotation-id]').first().click()
  return page.locator('.ann-info-popup').innerText()
}

/** The application notices by itself, a moment later, that the server is gone or back. */
async function waitForNetwork(page: Page, isThere = true): Promise<void> {
  const store = await getStore(page)
  await expect.poll(() => store.evaluate(({ getters }) => getters['ContextStore/isOnline'])).toBe(isThere)
}

const isSeen = (page: Page): Promise<boolean> =>
  page
    .locator('.book-text-selection')
    .first()
    .evaluate((mark) => {
      const { x, y, width, height } = mark.getBoundingClientRect()
      return !document.elementFromPoint(x + width / 2, y + height / 2)?.closest('.popup-dictionary')
    })

test.each([
  ['a mouse', desktop, selectWithMouse],
  ['a finger', phone, selectWithFinger],
] as const)(
  'with %s a reader looks a word up, in his language too, and keeps what he found',
  async (_, profile, select) => {
    const page = await application.newPage(profile)
    const requests: string[] = []
    page.on('request', (request) => requests.push(request.url()))
    await signInNewUser(page, application.url)
    await openBook(page)
    await select(page, '#para_6', 'herring.')
    await expect.poll(() => readLookup(page)).toContain('a small silver sea fish')
    expect(await readLookup(page)).toContain('kipper')
    expect(await isSeen(page)).toBe(true)
    await chooseLanguage(page, 'SPA')
    await expect.poll(() => readLookup(page)).toMatch(/^ES: arenque$/m)

    await lookup(page).getByRole('button', { name: 'Wikipedia' }).click()
    await expect.poll(() => readLookup(page)).toContain('northern seas')
    const [article] = await Promise.all([
      page.context().waitForEvent('page'),
      lookup(page).locator('.wiki-url').click(),
    ])
    await article.waitForURL(/encyclopaedia\/herring$/)
    await article.close()

    await lookup(page).getByRole('button', { name: 'Edit' }).click()
    const editor = lookup(page).locator('.ql-editor')
    if (profile === desktop) await editor.and(page.locator(':focus')).waitFor()
    await editor.click()
    await page.keyboard.press('Control+End')
    await page.keyboard.type(' Not a story.')
    await lookup(page).getByRole('button', { name: 'Save' }).click()
    await expect.poll(() => readLookup(page)).toContain('Not a story.')

    // What was typed is there without a save, behind the other tab and in the note.
    const typeMore = async (text: string): Promise<void> => {
      await lookup(page).getByRole('button', { name: 'Edit' }).click()
      await editor.click()
      await page.keyboard.press('Control+End')
      await page.keyboard.type(text)
    }
    await typeMore(' Nor a dream.')
    await lookup(page).getByRole('button', { name: 'Explore' }).click()
    await lookup(page).getByRole('button', { name: 'Wikipedia' }).click()
    await expect.poll(() => readLookup(page)).toContain('Not a story. Nor a dream.')
    await typeMore(' A fish.')
    expect(await createNote(page)).toContain('Not a story. Nor a dream. A fish.')
    expect(await readMarked(page)).toContain('herring')

    await page.reload()
    await page.locator('.selection-borders').waitFor({ state: 'attached' })
    await select(page, '#para_7', 'coats.')
    await lookup(page).getByRole('button', { name: 'Explore' }).click()
    await expect.poll(() => readLookup(page)).toContain('ES: abrigo')
    // The dictionary of the device stays switched off.
    expect(requests.filter((url) => /dict\/(info|definition)|learners/.test(url))).toEqual([])
    await page.context().close()
  },
)

test('the text beside an open lookup stays in use', async () => {
  const page = await application.newPage(desktop)
  await signInNewUser(page, application.url)
  await openBook(page)
  await selectWithMouse(page, '#para_6', 'herring.')
  await expect.poll(() => readLookup(page)).toContain('herring')
  const isFocusInside = () =>
    page.evaluate(() => Boolean(document.activeElement?.closest('.popup-dictionary')))
  expect(await isFocusInside()).toBe(false)
  const top = () => page.locator('#para_6').evaluate((element) => element.getBoundingClientRect().top)
  const before = await top()
  await page.mouse.wheel(0, 40)
  await expect.poll(top).toBeCloseTo(before - 40, 0)

  const handle = (await page.locator('.start-border').boundingBox())!
  const grip = { x: handle.x + handle.width / 2, y: handle.y + handle.height / 2 }
  await dragMouse(page, grip, await findWordCenter(page, '#para_6', 'price'))
  expect(await readSelectedText(page)).toBe('price of herring.')
  await lookup(page).waitFor()
  await page.keyboard.press('Space')
  await page.waitForFunction(() => [...document.querySelectorAll('audio')].some(({ paused }) => !paused))
  await page.context().close()
})

test('on a slow device each word that is selected in turn shows its own answer', async () => {
  const page = await application.newPage(desktop)
  await page.route('**/explore-definition*', (route) => {
    const { term } = route.request().postDataJSON()
    return route.fulfill({ json: { term, meaning: `Means ${term}` } })
  })
  await signInNewUser(page, application.url)
  await openBook(page)
  const session = await page.context().newCDPSession(page)
  await session.send('Emulation.setCPUThrottlingRate', { rate: 8 })
  for (const word of ['reader', 'chair', 'light', 'deserts', 'snowstorm']) {
    await selectWithMouse(page, '#para_7', word)
    await expect.poll(() => readLookup(page)).toContain('Means')
    expect(await readLookup(page)).toContain(`Means ${word}`)
  }
  await page.context().close()
})

test('two words open their article, and on a phone held sideways the look-up never lies over its word', async () => {
  const page = await application.newPage(desktop)
  await signInNewUser(page, application.url)
  await openBook(page)
  await selectWithMouse(page, '#para_7', 'tall chair')
  await expect.poll(() => lookup(page).locator('.dictionary-tab.active').innerText()).toBe('Wikipedia')
  await page.context().close()

  const low = await application.newPage({ ...phone, viewport: { width: 740, height: 320 } })
  await signInNewUser(low, application.url)
  await openBook(low)
  await selectWithFinger(low, '#para_6', 'herring.')
  await low.locator('.context-menu-content').getByText('Explore').tap()
  await expect.poll(() => readLookup(low)).toContain('a small silver sea fish')
  const { x, y } = await findWordCenter(low, '#para_6', 'herring')
  const isCovered = await low.evaluate(
    (point) => Boolean(document.elementFromPoint(point.x, point.y)?.closest('.popup-dictionary')),
    { x, y },
  )
  expect(isCovered).toBe(false)
  await low.context().close()
})

/** What the sentence of a word is, and that each answer belongs to its own word. */
test('a word is asked about once, in its own sentence, and shows its own answer only', async () => {
  const server = getTestServer(new URL(application.url).origin, 'common')
  const between = Array.from({ length: 12 }, () => 'Nobody asks about these words. '.repeat(12))
  const text = [
    'One two. Three four five.',
    ...between,
    'The lamp, e.g. this lantern, four times.',
    ...between,
    'A herring saw a whale once.',
    ...between,
  ].join('\n\n')
  const id = await server.call('addBook', { id: `asked-${crypto.randomUUID()}`, text, isListed: true })
  const page = await application.newPage(desktop)
  const asked: { term: string; sentence: string }[] = []
  const isAsking = (request: Request) => request.url().includes('explore-definition')
  page.on('request', (request) => isAsking(request) && asked.push(request.postDataJSON()))
  await signInNewUser(page, application.url)
  await openBook(page, id)

  await selectWithMouse(page, '#para_1', 'four')
  await expect.poll(() => readLookup(page)).toContain('the number 4')
  expect(asked).toMatchObject([{ term: 'four', sentence: 'Three four five.' }])
  await selectWithMouse(page, '#para_14', 'e.g. this')
  await expect.poll(() => asked.at(-1)?.term).toBe('e')
  await selectWithMouse(page, '#para_1', 'four')
  await expect.poll(() => readLookup(page)).toContain('the number 4')
  expect(asked).toHaveLength(2)
  await selectWithMouse(page, '#para_14', 'lamp,')
  await expect.poll(() => readLookup(page)).toContain('gives light')
  await selectWithMouse(page, '#para_14', 'four')
  await expect.poll(() => asked.slice(2).map(({ term }) => term)).toEqual(['lamp,', 'four'])

  let release = (): void => undefined
  const held = new Promise<void>((resolve) => (release = resolve))
  await page.route('**/explore-definition*', async (route) => {
    if (route.request().postDataJSON().term === 'herring') await held
    await route.continue()
  })
  await selectWithMouse(page, '#para_27', 'herring')
  await expect.poll(() => asked.at(-1)?.term).toBe('herring')
  await selectWithMouse(page, '#para_27', 'whale')
  await expect.poll(() => readLookup(page)).toContain('largest animal')
  const late = page.waitForResponse((response) => isAsking(response.request()))
  release()
  await late
  expect(await readLookup(page)).toContain('largest animal')
  expect(await createNote(page)).toContain('largest animal')
  await page.keyboard.press('Escape')

  await page.unroute('**/explore-definition*')
  await page.route('**/server/rest/dict/**', (route) => route.abort())
  await selectWithMouse(page, '#para_14', 'lantern,')
  await expect.poll(() => lookup(page).innerText()).toContain('No results found')
  await page.unroute('**/server/rest/dict/**')
  await waitForNetwork(page)
  await selectWithMouse(page, '#para_1', 'five.')
  await selectWithMouse(page, '#para_14', 'lantern,')
  await expect.poll(() => readLookup(page)).toContain('a lamp with a case')
  await page.context().close()
})

test('tabs that are off ask nothing, and a language is chosen once', async () => {
  const page = await application.newPage(desktop)
  const asked: string[] = []
  page.on('request', (request) => {
    const [, action] = /rest\/dict\/([\w-]+)/.exec(request.url()) ?? []
    if (action) asked.push(action)
  })
  await signInNewUser(page, application.url)
  await openBook(page)
  const store = await getStore(page)
  await store.evaluate(async ({ dispatch }) => {
    await dispatch('ReadingSettingsStore/setDictionaryMode', { setting: false })
    await dispatch('ReadingSettingsStore/setWikiMode', { setting: false })
  })
  await selectWithMouse(page, '#para_6', 'herring.')
  await page.locator('.context-menu-content').waitFor()
  asked.length = 0
  await store.evaluate(({ dispatch }) =>
    dispatch('ManagePopupStore/openPopup', { name: 'DictionaryPopup', popupContext: {} }),
  )
  await expect
    .poll(() => lookup(page).locator('.dictionary-tab').allInnerTexts())
    .toEqual(['Explore (Off)', 'Wikipedia (Off)'])
  expect(await lookup(page).locator('.dictionary-footer').count()).toBe(0)
  await lookup(page).getByRole('button', { name: 'Wikipedia (Off)' }).click()
  await lookup(page).getByText('Activate').click()
  await expect.poll(() => readLookup(page)).toContain('northern seas')
  expect(asked).toEqual(['wikiExplanation'])
  expect(await lookup(page).locator('.dictionary-tab').allInnerTexts()).toEqual([
    'Explore (Off)',
    'Wikipedia',
  ])

  await lookup(page).locator('.translate-block').click()
  const languages = page.locator('.lang-list-item')
  await page.locator('.translate-popup input').fill('SPA')
  await expect.poll(() => languages.allInnerTexts()).toEqual(['Spanish (ES)'])
  await page.locator('.translate-popup input').fill('')
  await expect.poll(() => languages.count()).toBe(9)
  await languages.evaluateAll((buttons) => {
    for (const name of ['Spanish', 'German']) {
      buttons.find(({ textContent }) => textContent?.includes(name))?.dispatchEvent(new MouseEvent('click'))
    }
  })
  await page.locator('.translate-popup').waitFor({ state: 'detached' })
  await expect.poll(() => lookup(page).locator('.translate-block').innerText()).toContain('Spanish (ES)')
  await page.context().close()
})

test('a device that was closed takes over the language that was chosen on another one', async () => {
  application.expectErrors('was not read', 'Nobody keeps the favourites')
  const [one, two] = await openOnTwoDevices(application, BOOK, [desktop, desktop])
  const readLanguage = (page: Page) => lookup(page).locator('.translate-block').innerText()
  await selectWithMouse(one, '#para_6', 'herring.')
  await selectWithMouse(two, '#para_6', 'herring.')
  await expect.poll(() => readLanguage(one)).toContain('English')
  await expect.poll(() => readLanguage(two)).toContain('English')
  await one.goto('about:blank')
  await chooseLanguage(two, 'Spa')
  await expect.poll(() => readLanguage(two)).toContain('Spanish')

  await openBook(one)
  await selectWithMouse(one, '#para_6', 'herring.')
  await expect.poll(() => readLanguage(one)).toContain('Spanish')
  expect(await readLanguage(two)).toContain('Spanish')

  await two.route('**/getTranslatorLanguages*', (route) => route.abort())
  await two.reload()
  await two.locator('.selection-borders').waitFor({ state: 'attached' })
  await waitForNetwork(two, false)
  await two.unroute('**/getTranslatorLanguages*')
  await waitForNetwork(two)
  await selectWithMouse(two, '#para_6', 'herring.')
  await expect.poll(() => readLookup(two)).toContain('ES: arenque')
  await lookup(two).locator('.translate-block').click()
  await expect.poll(() => two.locator('.lang-list-item').count()).toBe(9)
  await one.context().close()
  await two.context().close()
})
