import type { BrowserContextOptions, Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { phone } from './support/phone'
import { selectWithMouse } from './support/selectWords'
import { useApplication } from './support/useApplication'

const application = useApplication()
const desktop = { viewport: { width: 1400, height: 900 } }

const callServer = (page: Page, action: string, data: object = {}) =>
  page.request.post(`${application.url}server/test/${action}`, { data })

/** The library of the reader who has notes, on a server of his own. */
async function signInReader(profile: BrowserContextOptions): Promise<Page> {
  const page = await application.newPage(profile)
  await callServer(page, 'startNewBackEnd')
  await callServer(page, 'signInSampleUser')
  await callServer(page, 'signIn', { id: 'sample-reader', providers: ['study'] })
  await page.addInitScript(() => localStorage.setItem('popupClosed', 'true'))
  const returnURI = encodeURIComponent(application.url)
  await page.goto(`${application.url}server/rest/oauth?provider=study&returnURI=${returnURI}`)
  await page.locator('.library-item').first().waitFor()
  return page
}

const openBook = (page: Page, paragraph: string) =>
  page.goto(`${application.url}#/the-tall-chair/?paraId=${paragraph}`)

const tileOf = (page: Page, name: string) => page.locator('.quiz', { hasText: name })

test.each([
  ['phone', phone],
  ['desktop', desktop],
])('a note moves, a quiz grows, a deck goes, and all of it stays so (%s)', async (_device, profile) => {
  const page = await signInReader(profile)
  await openBook(page, 'para_4')

  const menu = page.locator('.para-context-menu')
  await page.locator('.note-after-para').click()
  await menu.locator('textarea').fill('Count the nets.')
  await menu.getByRole('button', { name: 'Before paragraph' }).click()
  const isNoteStored = page.waitForResponse(/materials\/update/)
  await menu.getByRole('button', { name: 'Save' }).click()
  await isNoteStored

  const quiz = tileOf(page, 'The reader in the loft')
  await quiz.getByRole('button', { name: 'Edit' }).click()
  const editor = page.locator('.test-editor')
  await editor.getByRole('button', { name: 'Add New Question' }).click()
  await editor.getByText('4 / 4').waitFor()
  const answers = ['Correct Answer', 'Incorrect Answer 1', 'Incorrect Answer 2', 'Incorrect Answer 3']
  for (const label of ['Question', ...answers]) {
    await editor.getByLabel(label, { exact: true }).fill(`New ${label}`)
  }
  await editor.getByRole('button', { name: 'Save Quiz' }).click()
  await quiz.getByText('Questions: 4').waitFor()

  const deck = tileOf(page, 'Words of the net loft')
  await deck.getByRole('button', { name: 'Delete' }).click()
  const question = page.getByRole('dialog', { name: 'Do you want to delete Deck?' })
  const isDeckRemoved = page.waitForResponse(/removeTests/)
  await question.getByRole('button', { name: 'Ok' }).click()
  await isDeckRemoved

  await page.reload()
  await quiz.getByText('Questions: 4').waitFor()
  expect(await deck.count()).toBe(0)
  expect(await page.locator('.note-before-para').allInnerTexts()).toContain('Count the nets.')
  await quiz.getByRole('button', { name: 'Edit' }).click()
  await expect
    .poll(() => editor.getByLabel('Question', { exact: true }).inputValue())
    .toBe('Who sits here in the mornings?')
  expect(await editor.getByLabel('Correct Answer', { exact: true }).inputValue()).toBe('Mr Pask')
  const picture = editor.getByRole('img', { name: 'Image' })
  await expect
    .poll(() => picture.evaluate((image: HTMLImageElement) => image.naturalWidth))
    .toBeGreaterThan(0)
})

test('the text waits for no study materials, and does not move when they come', async () => {
  const page = await signInReader(phone)
  await callServer(page, 'intercept', { url: 'contentProvider/init', hold: true })
  await openBook(page, 'para_7')
  const paragraph = page.locator('#para_7')
  await paragraph.locator('[data-annotation-id]').first().waitFor()
  const getTop = () => paragraph.evaluate((element) => element.getBoundingClientRect().top)
  const before = await getTop()
  await callServer(page, 'stopIntercepting', { url: 'contentProvider/init' })
  await page.locator('.note-before-para').waitFor({ state: 'attached' })
  expect(Math.abs((await getTop()) - before)).toBeLessThanOrEqual(1)
})

test('the tab key leads through a book full of notes, and the text stands still', async () => {
  const page = await signInReader(desktop)
  await openBook(page, 'para_150')
  await page.locator('.annotation-wrapper').first().waitFor({ state: 'attached' })
  const getPlace = () => page.evaluate(() => document.scrollingElement?.scrollTop)
  const place = await getPlace()
  const names: string[] = []
  const pressUntil = async (name: RegExp) => {
    while (names.length < 30 && !name.test(names.at(-1) ?? '')) {
      await page.keyboard.press('Tab')
      names.push(await page.evaluate(() => document.activeElement?.ariaLabel ?? ''))
    }
  }
  await pressUntil(/^Reading settings/)
  expect(names.at(-1)).toBe('Reading settings')
  await pressUntil(/^Note: /)
  expect(names.at(-1)).toContain('Note: ')
  expect(await getPlace()).toBe(place)
  await page.keyboard.press('Tab')
  expect(await page.evaluate(() => document.activeElement?.ariaLabel)).not.toContain('Note: ')
})

test('whoever is typing is asked before an address or Forward takes his text away', async () => {
  const page = await signInReader(desktop)
  const question = page.locator('.confirm-popup')
  const answer = (name: string) => question.getByRole('button', { name }).click()
  const typeAddress = () => page.goto(`${application.url}#/faq/`)
  const selectForNote = async () => {
    await selectWithMouse(page, '#para_4', 'were waiting')
    await page.locator('.context-menu').getByRole('button', { name: 'Note', exact: true }).click()
  }
  const openTask = () => tileOf(page, 'Listening together').getByRole('button', { name: 'Edit' }).click()
  const openAccount = () => page.goto(`${application.url}#/account/`)
  for (const [open, field] of [
    [selectForNote, page.locator('.create-annotation-popup .ql-editor')],
    [openTask, page.getByLabel("Essay's Topic")],
    [() => page.locator('.note-after-para').click(), page.locator('.para-context-menu textarea')],
    [openAccount, page.getByLabel('Name', { exact: true })],
  ] as const) {
    await openBook(page, 'para_4')
    await open()
    await field.fill('Cold')
    for (const leave of [typeAddress, () => page.evaluate(() => history.forward())]) {
      await leave()
      await answer('Cancel')
      await question.waitFor({ state: 'hidden' })
      const text = await field.evaluate((element) =>
        'value' in element ? element.value : element.textContent,
      )
      expect(text).toBe('Cold')
    }
    await typeAddress()
    await answer('Ok')
    await expect.poll(() => page.url()).toContain('faq')
  }
})
