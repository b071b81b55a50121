import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { openOnTwoDevices } from './support/openOnTwoDevices'
import { phone as phoneBrowser } from './support/phone'
import { selectWithFinger, selectWithMouse } from './support/selectWords'
import { signInNewUser } from './support/signInNewUser'
import { useApplication } from './support/useApplication'

const application = useApplication()
const phone = { viewport: { width: 390, height: 844 }, hasTouch: true, isMobile: true }
const desktop = { viewport: { width: 1400, height: 900 } }

const WORDS = 'the morning that'

const marked = (page: Page) => page.locator('[data-annotation-id]')
const markers = (page: Page) => page.locator('.annotation-wrapper .annotation')

/** From the end of the book by one remembered word. */
async function findNote(page: Page, word: string): Promise<void> {
  await page.keyboard.press('End')
  await expect.poll(() => marked(page).count()).toBe(0)
  await page.getByRole('button', { name: 'Notes', exact: true }).click()
  const rows = page.locator('.notes-wrapper .chip-item')
  const filter = page.locator('.annotations-search-input input')
  await filter.fill('sunny')
  await expect.poll(() => rows.count()).toBe(0)
  await filter.fill(word)
  await rows.click()
  await page.getByRole('button', { name: 'Go to note' }).click()
  const isInMiddle = () =>
    marked(page)
      .first()
      .evaluate((mark) => Math.abs(mark.getBoundingClientRect().top / innerHeight - 0.5) < 0.25)
  await expect.poll(isInMiddle).toBe(true)
}

test('a note with formatted text, tag and type stands beside its words, on the other device, and is found again', async () => {
  const [one, two] = await openOnTwoDevices(application, 'the-tall-chair', [desktop, phone])
  await selectWithMouse(one, '#para_2', WORDS)
  await one.locator('.context-menu').getByRole('button', { name: 'Note', exact: true }).click()
  const editor = one.locator('.create-annotation-popup')
  await expect.poll(() => one.evaluate(() => document.activeElement?.className ?? '')).toContain('ql-editor')
  await one.keyboard.type('Cold and ')
  await editor.locator('.ql-bold').click()
  await one.keyboard.type('foggy')
  await editor.getByRole('combobox', { name: 'Tags' }).fill('rain')
  await editor.locator('.tag-select').click()
  await one.locator('.btn-add-tag').click()
  await one.locator('.category-popup textarea').fill('Weather')
  // A press beside it takes nothing away.
  await one.locator('.create-annotation-popup .popup-header').click()
  await one.locator('.category-popup .custom-color').nth(1).click()
  await one.locator('.category-popup .btn-primary').click()
  await one.locator('.tag-choice', { hasText: 'Weather' }).click()
  await editor.locator('.btn-primary').click()

  await expect.poll(async () => (await marked(one).allTextContents()).join('')).toBe(WORDS)
  const middleOf = async (target: ReturnType<typeof marked>): Promise<number> => {
    const { y, height } = (await target.first().boundingBox())!
    return y + height / 2
  }
  const getDistance = async () => Math.abs((await middleOf(markers(one))) - (await middleOf(marked(one))))
  await expect.poll(getDistance).toBeLessThan(6)

  await expect.poll(() => marked(two).count()).toBeGreaterThan(0)
  await findNote(one, 'foggy')
  await findNote(two, 'foggy')
  await expect.poll(() => two.locator('.extras-popup').count()).toBe(0)
  await marked(two).first().tap()
  const card = two.locator('.ann-info-popup')
  await expect.poll(() => card.locator('.note-text strong').textContent()).toBe('foggy')
  expect(await card.locator('.title-annotation-text').textContent()).toBe('Weather')
  expect(await card.locator('.additional-tags li').allTextContents()).toEqual(['rain'])
  await card.locator('.btn-delete').tap()
  await expect.poll(() => marked(one).count()).toBe(0)
  await expect.poll(() => markers(one).count()).toBe(0)
})

test("in a phone's browser Back closes the panel before the book, and no reload takes a note that is being written", async () => {
  const page = await application.newPage(phoneBrowser)
  await signInNewUser(page, application.url)
  await page.getByRole('link', { name: 'The Tall Chair' }).first().click()
  await page.getByRole('button', { name: 'Notes', exact: true }).click()
  await page.locator('.extras-popup').waitFor()
  await page.goBack()
  await page.locator('.extras-popup').waitFor({ state: 'detached' })

  await selectWithFinger(page, '#para_2', 'morning')
  await page.locator('.context-menu').getByRole('button', { name: 'Note', exact: true }).click()
  const editor = page.locator('.create-annotation-popup')
  const text = editor.locator('.ql-editor')
  const save = async () => {
    await editor.locator('.btn-primary').click()
    await text.waitFor({ state: 'detached' })
  }
  await text.fill('Cold')
  await page.goBack()
  expect(await text.innerText()).toBe('Cold')
  await page.reload()
  await expect.poll(() => text.allInnerTexts()).toEqual(['Cold'])
  await save()
  expect((await marked(page).allTextContents()).join('')).toBe('morning')

  // Until the note is stored, its text waits on the device.
  await expect.poll(() => page.evaluate(() => JSON.stringify(localStorage))).not.toContain('Cold')
  await marked(page).first().tap()
  await page.locator('.ann-info-popup .btn-edit').tap()
  await editor.getByRole('combobox', { name: 'Tags' }).fill('rain')
  await page.keyboard.press('Enter')
  await page.goBack()
  await expect.poll(() => page.url()).toContain('the-tall-chair')
  await page.reload()
  await expect.poll(() => editor.locator('.v-chip').allInnerTexts()).toEqual(['rain'])
  await save()

  await page.goBack()
  await page.getByRole('heading', { name: 'Library' }).waitFor()
})
