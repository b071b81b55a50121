/*
 * Follows notes from the selected words to the editor, the margin, the search and a second device.
 * The first test writes a formatted note on one device, finds it on both, and deletes it on the
 * other. The second stays on one phone and mixes "Back" and reloads with unfinished notes, which
 * must survive until they are saved. Both recognize annotated words by an attribute in the text,
 * so a count of 0 means that no such words are rendered.
 */
import type { Locator, Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { desktop } from './support/desktop'
import { openOnTwoDevices } from './support/openOnTwoDevices'
import { phone } from './support/phone'
import { readAnnotatedText } from './support/readAnnotatedText'
import { selectWithFinger, selectWithMouse } from './support/selectWords'
import { signInNewUser } from './support/signInNewUser'
import { touchscreen } from './support/touchscreen'
import { useApplication } from './support/useApplication'

const application = useApplication()

const getAnnotatedWords = (page: Page) => page.locator('[data-annotation-id]')
/** The small boxes in the margin that show the notes. */
const getMarginChips = (page: Page) => page.locator('.annotation-wrapper .annotation')

/** Goes to the end of the book, searches the notes for a word, and goes to the found note in the text. */
async function goToNote(page: Page, word: string): Promise<void> {
  // At the end of the book the annotated words are no longer rendered. If they appear later, it is
  // because "Go to note" went there.
  await page.keyboard.press('End')
  await expect.poll(() => getAnnotatedWords(page).count()).toBe(0)
  await page.getByRole('button', { name: 'Notes', exact: true }).click()
  const foundNotes = page.locator('.notes-wrapper .chip-item')
  const searchField = page.locator('.annotations-search-input input')
  // First searches for a word that is not in the note. The empty result proves that the search
  // really filters the list.
  await searchField.fill('sunny')
  await expect.poll(() => foundNotes.count()).toBe(0)
  await searchField.fill(word)
  // The click needs exactly one match, so it waits until the search has found the note.
  await foundNotes.click()
  await page.getByRole('button', { name: 'Go to note' }).click()
  // The top of the words must be between 25% and 75% of the height of the window, for example
  // between 200 and 600 px if that is 800 px high.
  const isNearMiddle = () =>
    getAnnotatedWords(page)
      .first()
      .evaluate((element) => Math.abs(element.getBoundingClientRect().top / innerHeight - 0.5) < 0.25)
  await expect.poll(isNearMiddle).toBe(true)
}

test('a formatted note appears next to its words and on the other device, and can be found by a word', async () => {
  const [first, second] = await openOnTwoDevices(application, 'the-tall-chair', [desktop, touchscreen])
  await selectWithMouse(first, '#para_2', 'the morning that')
  await first.locator('.context-menu').getByRole('button', { name: 'Note', exact: true }).click()
  const editor = first.locator('.create-annotation-popup')
  await expect
    .poll(() => first.evaluate(() => document.activeElement?.className ?? ''))
    .toContain('ql-editor')
  // The keyboard types into the focused element, so the editor must have the focus before this
  // line.
  await first.keyboard.type('Cold and ')
  // Switches to bold for the text that follows. Just "foggy" becomes bold, which is checked on the
  // other device.
  await editor.locator('.ql-bold').click()
  await first.keyboard.type('foggy')
  await editor.getByRole('combobox', { name: 'Tags' }).fill('rain')
  await editor.locator('.tag-select').click()
  await first.locator('.btn-add-tag').click()
  await first.locator('.category-popup textarea').fill('Weather')
  // A click outside of the category popup must not discard its text.
  await first.locator('.create-annotation-popup .popup-header').click()
  await first.locator('.category-popup .custom-color').nth(1).click()
  await first.locator('.category-popup .btn-primary').click()
  await first.locator('.tag-choice', { hasText: 'Weather' }).click()
  await editor.locator('.btn-primary').click()

  await expect.poll(() => readAnnotatedText(first)).toBe('the morning that')
  // Compares the middles, because the box of the note and the words can differ in height. Words at
  // 300 px with a height of 20 px have their middle at 310 px.
  const getMiddle = async (elements: Locator): Promise<number> => {
    const { y, height } = (await elements.first().boundingBox())!
    return y + height / 2
  }
  const getDistance = async () =>
    Math.abs((await getMiddle(getMarginChips(first))) - (await getMiddle(getAnnotatedWords(first))))
  await expect.poll(getDistance).toBeLessThan(6)

  await expect.poll(() => getAnnotatedWords(second).count()).toBeGreaterThan(0)
  await goToNote(first, 'foggy')
  await goToNote(second, 'foggy')
  // The side panel must be gone before the tap, or it could cover the words.
  await expect.poll(() => second.locator('.extras-popup').count()).toBe(0)
  await getAnnotatedWords(second).first().tap()
  const notePopup = second.locator('.ann-info-popup')
  await expect.poll(() => notePopup.locator('.note-text strong').textContent()).toBe('foggy')
  expect(await notePopup.locator('.title-annotation-text').textContent()).toBe('Weather')
  expect(await notePopup.locator('.additional-tags li').allTextContents()).toEqual(['rain'])
  // Deleting on the second device must remove both the marked words and the box in the margin on
  // the first one.
  await notePopup.locator('.btn-delete').tap()
  await expect.poll(() => getAnnotatedWords(first).count()).toBe(0)
  await expect.poll(() => getMarginChips(first).count()).toBe(0)
})

test('on a phone, "Back" closes the side panel before the book, and a reload keeps an unfinished note', async () => {
  const page = await application.newPage(phone)
  await signInNewUser(page, application.url)
  await page.getByRole('link', { name: 'The Tall Chair' }).first().click()
  await page.getByRole('button', { name: 'Notes', exact: true }).click()
  await page.locator('.extras-popup').waitFor()
  await page.goBack()
  await page.locator('.extras-popup').waitFor({ state: 'detached' })

  await selectWithFinger(page, '#para_2', 'morning')
  await page.locator('.context-menu').getByRole('button', { name: 'Note', exact: true }).click()
  const editor = page.locator('.create-annotation-popup')
  const textField = editor.locator('.ql-editor')
  // Waits until the editor is gone, so that the next step does not act on a page that still shows
  // it.
  const saveNote = async () => {
    await editor.locator('.btn-primary').click()
    await textField.waitFor({ state: 'detached' })
  }
  await textField.fill('Cold')
  // While the editor contains unsaved text, "Back" must leave that text in place.
  await page.goBack()
  expect(await textField.innerText()).toBe('Cold')
  await page.reload()
  // The list of texts is empty until the editor is open again after the reload, so the poll can
  // wait for it.
  await expect.poll(() => textField.allInnerTexts()).toEqual(['Cold'])
  await saveNote()
  expect(await readAnnotatedText(page)).toBe('morning')

  // The device keeps the unfinished text until the note is saved.
  await expect.poll(() => page.evaluate(() => JSON.stringify(localStorage))).not.toContain('Cold')
  // The second round edits the saved note. This time the unfinished change is a tag, not text.
  await getAnnotatedWords(page).first().tap()
  await page.locator('.ann-info-popup .btn-edit').tap()
  await editor.getByRole('combobox', { name: 'Tags' }).fill('rain')
  await page.keyboard.press('Enter')
  // "Back" must not leave the book. The reload then has to bring back the editor with the unsaved
  // tag.
  await page.goBack()
  await expect.poll(() => page.url()).toContain('the-tall-chair')
  await page.reload()
  await expect.poll(() => editor.locator('.v-chip').allInnerTexts()).toEqual(['rain'])
  await saveNote()

  // With the note saved, a single "Back" leads to the library, so the popups and reloads have left
  // no extra steps in the history.
  await page.goBack()
  await page.getByRole('heading', { name: 'Library' }).waitFor()
})
