/*
 * Checks the study tools around a book: saved changes to notes and exercises, a stable text
 * position while materials load, keyboard focus, and the question before entered text is lost.
 * Each test starts by signing in the sample user with a back end of its own, so changes and held
 * requests in one test do not reach another. The tests then open the book at a paragraph and work
 * on the notes and exercises there.
 */
import type { BrowserContextOptions, Page } from 'playwright-core'
import { expect, test } from 'vitest'
import type { TestServer } from '../sample/server/testing/getTestServer'
import { desktop } from './support/desktop'
import { phone } from './support/phone'
import { selectWithMouse } from './support/selectWords'
import { signInWithProvider } from './support/signInWithProvider'
import { startBackEndForPage } from './support/startBackEndForPage'
import { useApplication } from './support/useApplication'

const application = useApplication()

/** Signs in the sample user who has notes, bookmarks and progress, with a new back end. */
async function signInSampleUser(profile: BrowserContextOptions): Promise<{ page: Page; server: TestServer }> {
  const page = await application.newPage(profile)
  const server = await startBackEndForPage(page, application.url)
  await server.call('signInSampleUser')
  // The provider has to be the same one that the sign-in below uses.
  await server.call('signIn', { id: 'sample-reader', providers: ['study'] })
  // Prevents the popup that asks a new user for their role, age and language.
  await page.addInitScript(() => localStorage.setItem('popupClosed', 'true'))
  // An init script affects only navigations that start after it was added, so the sign-in comes
  // later.
  await signInWithProvider(page, application.url, 'study')
  await page.locator('.library-item').first().waitFor()
  return { page, server }
}

/**
 * Resolves without waiting for the paragraph, so callers wait for the element they need.
 */
const openBook = (page: Page, paragraph: string) =>
  page.goto(`${application.url}#/the-tall-chair/?paraId=${paragraph}`)

/**
 * A locator searches again at each use, so the same one still works after a reload.
 */
const getExercise = (page: Page, name: string) => page.locator('.quiz', { hasText: name })

// Each profile runs with its own back end, so the deck deleted on the phone still exists on the
// desktop.
test.each([
  ['phone', phone],
  ['desktop', desktop],
])(
  'changes to a paragraph note, a quiz and flashcards are still there after a reload (%s)',
  async (_device, profile) => {
    const { page } = await signInSampleUser(profile)
    await openBook(page, 'para_4')

    const menu = page.locator('.para-context-menu')
    await page.locator('.note-after-para').click()
    await menu.locator('textarea').fill('Count the nets.')
    // Moves the note from after the paragraph to before it, which is where the check after the
    // reload looks for it.
    await menu.getByRole('button', { name: 'Before paragraph' }).click()
    // The wait starts before the click, because a quick response could otherwise arrive unnoticed.
    // Reloading before the response could cancel the request.
    const noteResponse = page.waitForResponse(/materials\/update/)
    await menu.getByRole('button', { name: 'Save' }).click()
    await noteResponse

    const quiz = getExercise(page, 'The reader in the loft')
    await quiz.getByRole('button', { name: 'Edit' }).click()
    const editor = page.locator('.test-editor')
    await editor.getByRole('button', { name: 'Add New Question' }).click()
    // Shows that the new question is the open one. Filling the fields earlier could overwrite one
    // of the other three.
    await editor.getByText('4 / 4').waitFor()
    const answers = ['Correct Answer', 'Incorrect Answer 1', 'Incorrect Answer 2', 'Incorrect Answer 3']
    for (const label of ['Question', ...answers]) {
      // The match must be exact: by default it ignores case and accepts parts, so "Correct Answer"
      // would also find "Incorrect Answer 1".
      await editor.getByLabel(label, { exact: true }).fill(`New ${label}`)
    }
    await editor.getByRole('button', { name: 'Save Quiz' }).click()
    await quiz.getByText('Questions: 4').waitFor()

    const flashcards = getExercise(page, 'Words of the net loft')
    await flashcards.getByRole('button', { name: 'Delete' }).click()
    const question = page.getByRole('dialog', { name: 'Do you want to delete Deck?' })
    const deletionResponse = page.waitForResponse(/removeTests/)
    await question.getByRole('button', { name: 'Ok' }).click()
    await deletionResponse

    await page.reload()
    await quiz.getByText('Questions: 4').waitFor()
    // Counting does not wait, but the quiz above has already appeared, so a count of 0 does not
    // merely mean that nothing has loaded.
    expect(await flashcards.count()).toBe(0)
    expect(await page.locator('.note-before-para').allInnerTexts()).toContain('Count the nets.')
    await quiz.getByRole('button', { name: 'Edit' }).click()
    // The editor opens at the first question, which must have kept its text when the fourth was
    // added.
    await expect
      .poll(() => editor.getByLabel('Question', { exact: true }).inputValue())
      .toBe('Who sits here in the mornings?')
    expect(await editor.getByLabel('Correct Answer', { exact: true }).inputValue()).toBe('Mr Pask')
    const image = editor.getByRole('img', { name: 'Image' })
    // The natural width is 0 until an image has loaded, and stays 0 if loading fails.
    await expect
      .poll(() => image.evaluate(({ naturalWidth }: HTMLImageElement) => naturalWidth))
      .toBeGreaterThan(0)
  },
)

test('the text appears before the study materials, and does not move when they load', async () => {
  const { page, server } = await signInSampleUser(phone)
  // Holds back the study materials until the test releases them, so it must be set up before the
  // book opens.
  await server.call('intercept', { url: 'contentProvider/init', hold: true })
  await openBook(page, 'para_7')
  const paragraph = page.locator('#para_7')
  // An annotated word is visible while the materials are still held, so the text did not wait for
  // them.
  await paragraph.locator('[data-annotation-id]').first().waitFor()
  const getTop = () => paragraph.evaluate((element) => element.getBoundingClientRect().top)
  const before = await getTop()
  await server.call('stopIntercepting', { url: 'contentProvider/init' })
  await page.locator('.note-before-para').waitFor({ state: 'attached' })
  // Allows for rounding: a move from 100 to 100.6 px passes, a move to 102 px fails.
  expect(Math.abs((await getTop()) - before)).toBeLessThanOrEqual(1)
})

test('the tab key treats all notes in the margin as a single stop, and does not scroll the text', async () => {
  const { page } = await signInSampleUser(desktop)
  await openBook(page, 'para_150')
  await page.locator('.annotation-wrapper').first().waitFor({ state: 'attached' })
  const getScrollPosition = () => page.evaluate(() => document.scrollingElement?.scrollTop)
  const position = await getScrollPosition()
  /** The labels of the controls that have had the focus. */
  const labels: string[] = []
  const pressTabUntil = async (name: RegExp) => {
    // Both calls share the list, so 30 presses is the limit for the two together. If the label
    // never comes, the loop ends and the check after it fails.
    while (labels.length < 30 && !name.test(labels.at(-1) ?? '')) {
      await page.keyboard.press('Tab')
      labels.push(await page.evaluate(() => document.activeElement?.ariaLabel ?? ''))
    }
  }
  await pressTabUntil(/^Reading settings/)
  expect(labels.at(-1)).toBe('Reading settings')
  await pressTabUntil(/^Note: /)
  expect(labels.at(-1)).toContain('Note: ')
  expect(await getScrollPosition()).toBe(position)
  await page.keyboard.press('Tab')
  // If each note were a stop of its own, this press would reach the next note.
  expect(await page.evaluate(() => document.activeElement?.ariaLabel)).not.toContain('Note: ')
})

test('the application asks before another URL or "Forward" discards entered text', async () => {
  const { page } = await signInSampleUser(desktop)
  const question = page.locator('.confirm-popup')
  const clickAnswer = (name: string) => question.getByRole('button', { name }).click()
  const openOtherPage = () => page.goto(`${application.url}#/faq/`)
  const openNote = async () => {
    await selectWithMouse(page, '#para_4', 'were waiting')
    await page.locator('.context-menu').getByRole('button', { name: 'Note', exact: true }).click()
  }
  const openEssayTask = () =>
    getExercise(page, 'Listening together').getByRole('button', { name: 'Edit' }).click()
  const openAccount = () => page.goto(`${application.url}#/account/`)
  // Pairs each way to open a form with the field that then holds unsaved text.
  for (const [open, field] of [
    [openNote, page.locator('.create-annotation-popup .ql-editor')],
    [openEssayTask, page.getByLabel("Essay's Topic")],
    [() => page.locator('.note-after-para').click(), page.locator('.para-context-menu textarea')],
    [openAccount, page.getByLabel('Name', { exact: true })],
  ] as const) {
    await openBook(page, 'para_4')
    await open()
    await field.fill('Cold')
    // The order matters. Opening the book dropped any later history entries, so "Forward" can only
    // lead to the page whose opening was cancelled just before.
    for (const leave of [openOtherPage, () => page.evaluate(() => history.forward())]) {
      await leave()
      await clickAnswer('Cancel')
      // Otherwise the next answer could go to the popup that is still closing.
      await question.waitFor({ state: 'hidden' })
      // Inputs and text areas have a value; the rich text editor of the note has only text
      // content.
      const text = await field.evaluate((element) =>
        'value' in element ? element.value : element.textContent,
      )
      expect(text).toBe('Cold')
    }
    await openOtherPage()
    // Accepting discards the text, so the next round can open the book without being asked.
    await clickAnswer('Ok')
    await expect.poll(() => page.url()).toContain('faq')
  }
})
