import type { Page, Request } from 'playwright-core'
import { expect, test } from 'vitest'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'
import { desktop } from './support/desktop'
import { getStore } from './support/getStore'
import { openOnTwoDevices } from './support/openOnTwoDevices'
import { phone } from './support/phone'
import { readAnnotatedText } from './support/readAnnotatedText'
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
const BOOK = 'the-tall-chair'

const getDictionary = (page: Page) => page.locator('.popup-dictionary')
const readDictionaryText = async (page: Page): Promise<string> =>
  (await getDictionary(page).locator('.lookup-words').allInnerTexts()).join('')

/** Opens a book, and waits for the component with which the user selects text. */
async function openBook(page: Page, id = BOOK): Promise<void> {
  await page.goto(`${application.url}#/${id}/`)
  await page.locator('.selection-borders').waitFor({ state: 'attached' })
}

/** Filters the list of languages for translations so that one is left, and chooses that. */
async function chooseTranslationLanguage(page: Page, filter: string): Promise<void> {
  await getDictionary(page).locator('.translate-block').click()
  await page.locator('.translate-popup input').fill(filter)
  await page.locator('.lang-list-item').click()
  await page.locator('.translate-popup').waitFor({ state: 'detached' })
}

/** Creates a note with the definition. Returns the text of the popup that shows the note. */
async function createNote(page: Page): Promise<string> {
  await getDictionary(page).getByRole('button', { name: 'Create note' }).click()
  await getDictionary(page).waitFor({ state: 'detached' })
  await page.locator('.context-menu-content').waitFor({ state: 'detached' })
  await expect.poll(() => readSelectedText(page)).toBe('')
  await expect.poll(() => readAnnotatedText(page)).not.toBe('')
  await page.locator('[data-annotation-id]').first().click()
  return page.locator('.ann-info-popup').innerText()
}

/** Waits until the application has noticed that it can reach the server again, or no longer can. */
async function waitForOnlineState(page: Page, isOnline: boolean): Promise<void> {
  const store = await getStore(page)
  await expect.poll(() => store.evaluate(({ getters }) => getters['ContextStore/isOnline'])).toBe(isOnline)
}

/** Whether the dictionary does not cover the selected word. */
const isSelectionUncovered = (page: Page): Promise<boolean> =>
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
  'after selecting a word with %s, the user can read its definition, translate it and save it as a note',
  async (_device, profile, selectWords) => {
    const page = await application.newPage(profile)
    const requests: string[] = []
    page.on('request', (request) => requests.push(request.url()))
    await signInNewUser(page, application.url)
    await openBook(page)
    await selectWords(page, '#para_6', 'herring.')
    await expect.poll(() => readDictionaryText(page)).toContain('a small silver sea fish')
    expect(await readDictionaryText(page)).toContain('kipper')
    expect(await isSelectionUncovered(page)).toBe(true)
    await chooseTranslationLanguage(page, 'SPA')
    await expect.poll(() => readDictionaryText(page)).toMatch(/^ES: arenque$/m)

    await getDictionary(page).getByRole('button', { name: 'Wikipedia' }).click()
    await expect.poll(() => readDictionaryText(page)).toContain('northern seas')
    const [article] = await Promise.all([
      page.context().waitForEvent('page'),
      getDictionary(page).locator('.wiki-url').click(),
    ])
    await article.waitForURL(/encyclopaedia\/herring$/)
    await article.close()

    await getDictionary(page).getByRole('button', { name: 'Edit' }).click()
    const editor = getDictionary(page).locator('.ql-editor')
    if (profile === desktop) await editor.and(page.locator(':focus')).waitFor()
    await editor.click()
    await page.keyboard.press('Control+End')
    await page.keyboard.type(' Not a story.')
    await getDictionary(page).getByRole('button', { name: 'Save' }).click()
    await expect.poll(() => readDictionaryText(page)).toContain('Not a story.')

    // Entered text is kept without "Save" when the user changes the tab or creates a note.
    const appendText = async (text: string): Promise<void> => {
      await getDictionary(page).getByRole('button', { name: 'Edit' }).click()
      await editor.click()
      await page.keyboard.press('Control+End')
      await page.keyboard.type(text)
    }
    await appendText(' Nor a dream.')
    await getDictionary(page).getByRole('button', { name: 'Explore' }).click()
    await getDictionary(page).getByRole('button', { name: 'Wikipedia' }).click()
    await expect.poll(() => readDictionaryText(page)).toContain('Not a story. Nor a dream.')
    await appendText(' A fish.')
    expect(await createNote(page)).toContain('Not a story. Nor a dream. A fish.')
    expect(await readAnnotatedText(page)).toContain('herring')

    await page.reload()
    await page.locator('.selection-borders').waitFor({ state: 'attached' })
    await selectWords(page, '#para_7', 'coats.')
    await getDictionary(page).getByRole('button', { name: 'Explore' }).click()
    await expect.poll(() => readDictionaryText(page)).toContain('ES: abrigo')
    // The application must not use the offline dictionary yet.
    expect(requests.filter((url) => /dict\/(info|definition)|learners/.test(url))).toEqual([])
    await page.context().close()
  },
)

test('while the dictionary is open, the user can scroll, select and play the text', async () => {
  const page = await application.newPage(desktop)
  await signInNewUser(page, application.url)
  await openBook(page)
  await selectWithMouse(page, '#para_6', 'herring.')
  await expect.poll(() => readDictionaryText(page)).toContain('herring')
  const isFocusInside = () =>
    page.evaluate(() => Boolean(document.activeElement?.closest('.popup-dictionary')))
  expect(await isFocusInside()).toBe(false)
  const getTop = () => page.locator('#para_6').evaluate((element) => element.getBoundingClientRect().top)
  const before = await getTop()
  await page.mouse.wheel(0, 40)
  await expect.poll(getTop).toBeCloseTo(before - 40, 0)

  const handle = (await page.locator('.start-border').boundingBox())!
  const grip = { x: handle.x + handle.width / 2, y: handle.y + handle.height / 2 }
  await dragMouse(page, grip, await findWordCenter(page, '#para_6', 'price'))
  expect(await readSelectedText(page)).toBe('price of herring.')
  await getDictionary(page).waitFor()
  await page.keyboard.press('Space')
  await page.waitForFunction(() => [...document.querySelectorAll('audio')].some(({ paused }) => !paused))
  await page.context().close()
})

test('on a slow device, the dictionary shows the definition of the word that was selected last', async () => {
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
    await expect.poll(() => readDictionaryText(page)).toContain('Means')
    expect(await readDictionaryText(page)).toContain(`Means ${word}`)
  }
  await page.context().close()
})

test('for two selected words, the dictionary opens with the tab "Wikipedia"', async () => {
  const page = await application.newPage(desktop)
  await signInNewUser(page, application.url)
  await openBook(page)
  await selectWithMouse(page, '#para_7', 'tall chair')
  await expect.poll(() => getDictionary(page).locator('.dictionary-tab.active').innerText()).toBe('Wikipedia')
  await page.context().close()
})

test('on a phone in landscape orientation, the dictionary does not cover the selected word', async () => {
  const page = await application.newPage({ ...phone, viewport: { width: 740, height: 320 } })
  await signInNewUser(page, application.url)
  await openBook(page)
  await selectWithFinger(page, '#para_6', 'herring.')
  await page.locator('.context-menu-content').getByText('Explore').tap()
  await expect.poll(() => readDictionaryText(page)).toContain('a small silver sea fish')
  const { x, y } = await findWordCenter(page, '#para_6', 'herring')
  const isCovered = await page.evaluate(
    (point) => Boolean(document.elementFromPoint(point.x, point.y)?.closest('.popup-dictionary')),
    { x, y },
  )
  expect(isCovered).toBe(false)
  await page.context().close()
})

test('a definition is requested only once, and a late response does not replace a newer definition', async () => {
  const otherParagraphs = Array.from({ length: 12 }, () => 'These words are not selected. '.repeat(12))
  const text = [
    'One two. Three four five.',
    ...otherParagraphs,
    'The lamp, e.g. this lantern, four times.',
    ...otherParagraphs,
    'A herring saw a whale once.',
    ...otherParagraphs,
  ].join('\n\n')
  const book = { id: `sentences-${crypto.randomUUID()}`, text, isListed: true }
  const id = await application.server.call('addBook', book)
  const page = await application.newPage(desktop)
  const requests: { term: string; sentence: string }[] = []
  const isDefinitionRequest = (request: Request) => request.url().includes('explore-definition')
  page.on('request', (request) => {
    if (isDefinitionRequest(request)) requests.push(request.postDataJSON())
  })
  await signInNewUser(page, application.url)
  await openBook(page, id)

  await selectWithMouse(page, '#para_1', 'four')
  await expect.poll(() => readDictionaryText(page)).toContain('the number 4')
  expect(requests).toMatchObject([{ term: 'four', sentence: 'Three four five.' }])
  await selectWithMouse(page, '#para_14', 'e.g. this')
  await expect.poll(() => requests.at(-1)?.term).toBe('e')
  await selectWithMouse(page, '#para_1', 'four')
  await expect.poll(() => readDictionaryText(page)).toContain('the number 4')
  // The definition of "four" is not requested again.
  expect(requests).toHaveLength(2)
  await selectWithMouse(page, '#para_14', 'lamp,')
  await expect.poll(() => readDictionaryText(page)).toContain('gives light')
  await selectWithMouse(page, '#para_14', 'four')
  await expect.poll(() => requests.slice(2).map(({ term }) => term)).toEqual(['lamp,', 'four'])

  const delay = PromiseUtils.createDeferred()
  await page.route('**/explore-definition*', async (route) => {
    if (route.request().postDataJSON().term === 'herring') await delay.promise
    await route.continue()
  })
  await selectWithMouse(page, '#para_27', 'herring')
  await expect.poll(() => requests.at(-1)?.term).toBe('herring')
  await selectWithMouse(page, '#para_27', 'whale')
  await expect.poll(() => readDictionaryText(page)).toContain('largest animal')
  const lateResponse = page.waitForResponse((response) => isDefinitionRequest(response.request()))
  delay.resolve()
  await lateResponse
  expect(await readDictionaryText(page)).toContain('largest animal')
  expect(await createNote(page)).toContain('largest animal')
  await page.keyboard.press('Escape')

  await page.unroute('**/explore-definition*')
  await page.route('**/server/rest/dict/**', (route) => route.abort())
  await selectWithMouse(page, '#para_14', 'lantern,')
  await expect.poll(() => getDictionary(page).innerText()).toContain('No results found')
  await page.unroute('**/server/rest/dict/**')
  await waitForOnlineState(page, true)
  await selectWithMouse(page, '#para_1', 'five.')
  await selectWithMouse(page, '#para_14', 'lantern,')
  await expect.poll(() => readDictionaryText(page)).toContain('a lamp with a case')
  await page.context().close()
})

test('a dictionary tab that is switched off requests nothing, and if two languages are clicked quickly, the first is used', async () => {
  const page = await application.newPage(desktop)
  const requestedActions: string[] = []
  page.on('request', (request) => {
    const [, action] = /rest\/dict\/([\w-]+)/.exec(request.url()) ?? []
    if (action) requestedActions.push(action)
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
  requestedActions.length = 0
  await store.evaluate(({ dispatch }) =>
    dispatch('ManagePopupStore/openPopup', { name: 'DictionaryPopup', popupContext: {} }),
  )
  await expect
    .poll(() => getDictionary(page).locator('.dictionary-tab').allInnerTexts())
    .toEqual(['Explore (Off)', 'Wikipedia (Off)'])
  expect(await getDictionary(page).locator('.dictionary-footer').count()).toBe(0)
  await getDictionary(page).getByRole('button', { name: 'Wikipedia (Off)' }).click()
  await getDictionary(page).getByText('Activate').click()
  await expect.poll(() => readDictionaryText(page)).toContain('northern seas')
  expect(requestedActions).toEqual(['wikiExplanation'])
  expect(await getDictionary(page).locator('.dictionary-tab').allInnerTexts()).toEqual([
    'Explore (Off)',
    'Wikipedia',
  ])

  await getDictionary(page).locator('.translate-block').click()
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
  await expect
    .poll(() => getDictionary(page).locator('.translate-block').innerText())
    .toContain('Spanish (ES)')
  await page.context().close()
})

test('the translation language that is chosen on one device is used on the other one after a restart', async () => {
  application.expectErrors('was not read', 'Init Favourite Publications failed')
  const [first, second] = await openOnTwoDevices(application, BOOK, [desktop, desktop])
  const readLanguage = (page: Page) => getDictionary(page).locator('.translate-block').innerText()
  await selectWithMouse(first, '#para_6', 'herring.')
  await selectWithMouse(second, '#para_6', 'herring.')
  await expect.poll(() => readLanguage(first)).toContain('English')
  await expect.poll(() => readLanguage(second)).toContain('English')
  await first.goto('about:blank')
  await chooseTranslationLanguage(second, 'Spa')
  await expect.poll(() => readLanguage(second)).toContain('Spanish')

  await openBook(first)
  await selectWithMouse(first, '#para_6', 'herring.')
  await expect.poll(() => readLanguage(first)).toContain('Spanish')
  expect(await readLanguage(second)).toContain('Spanish')

  // The languages are requested again after a failure.
  await second.route('**/getTranslatorLanguages*', (route) => route.abort(), { times: 3 })
  await second.reload()
  await second.locator('.selection-borders').waitFor({ state: 'attached' })
  await selectWithMouse(second, '#para_6', 'herring.')
  await expect.poll(() => readDictionaryText(second)).toContain('ES: arenque')
  await getDictionary(second).locator('.translate-block').click()
  await expect.poll(() => second.locator('.lang-list-item').count()).toBe(9)
  await first.context().close()
  await second.context().close()
})
