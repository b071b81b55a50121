import type { Locator, Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { desktop } from './support/desktop'
import { isPublicationDownloaded } from './support/isPublicationDownloaded'
import { openOnTwoDevices } from './support/openOnTwoDevices'
import { readAnnotatedText } from './support/readAnnotatedText'
import { readSelectedText, selectWithMouse } from './support/selectWords'
import { signInNewUser } from './support/signInNewUser'
import { touchscreen } from './support/touchscreen'
import { useApplication } from './support/useApplication'

const application = useApplication()

const getAnnotatedWords = (page: Page) => page.locator('[data-annotation-id]')

test('a highlight appears on the other device, and disappears from both when it is deleted there', async () => {
  const [first, second] = await openOnTwoDevices(application, 'the-tall-chair', [desktop, touchscreen])
  await selectWithMouse(first, '#para_2', 'the morning that')
  await first.locator('.context-menu .active-category').click()
  await expect.poll(() => readAnnotatedText(second)).toBe('the morning that')
  await first.reload()
  await expect.poll(() => readAnnotatedText(first)).toBe('the morning that')

  await getAnnotatedWords(second).first().tap()
  await second.locator('.ann-info-popup .btn-delete').tap()
  await expect.poll(() => getAnnotatedWords(second).count()).toBe(0)
  await expect.poll(() => getAnnotatedWords(first).count()).toBe(0)
})

/** Presses the tab key until the element has the focus. */
async function focusWithTab(page: Page, target: Locator): Promise<void> {
  await target.waitFor()
  while (!(await target.evaluate((element) => element === document.activeElement))) {
    await page.keyboard.press('Tab')
  }
}

test('with the keyboard alone, the user can set and open a bookmark and write a note', async () => {
  const page = await application.newPage(desktop)
  await signInNewUser(page, application.url)
  await page.goto(`${application.url}#/the-tall-chair/`)
  await page.locator('.selection-borders').waitFor({ state: 'attached' })
  const menu = page.locator('.context-menu')
  const isNothingFocused = () => page.evaluate(() => document.activeElement === document.body)

  await page.keyboard.press('Shift+ArrowRight')
  const bookmarkedText = await readSelectedText(page)
  await focusWithTab(page, menu.getByRole('button', { name: 'Bookmark' }))
  await page.keyboard.press('Enter')
  await expect.poll(() => page.locator('[data-bookmark-id]').allTextContents()).toContain(bookmarkedText)
  await expect.poll(() => readSelectedText(page)).toBe('')

  await page.keyboard.press('Shift+ArrowRight')
  expect(await readSelectedText(page)).toBe(bookmarkedText)
  await page.keyboard.press('Enter')
  await page.locator('.bookmark-popup').waitFor()
  await page.keyboard.press('Escape')
  await page.locator('.bookmark-popup').waitFor({ state: 'detached' })
  expect(await isNothingFocused()).toBe(true)

  for (const key of ['Shift+ArrowRight', 'ArrowDown', 'Shift+ArrowRight']) await page.keyboard.press(key)
  const annotatedText = await readSelectedText(page)
  await focusWithTab(page, menu.getByRole('button', { name: 'Note' }))
  await page.keyboard.press('Enter')
  const field = page.getByRole('textbox', { name: 'Note description' })
  await field.and(page.locator(':focus')).waitFor()
  await page.keyboard.type('typed')
  await focusWithTab(page, page.locator('.create-annotation-popup .btn-primary'))
  await page.keyboard.press('Enter')
  await expect.poll(() => readAnnotatedText(page)).toBe(annotatedText)
  await expect.poll(isNothingFocused).toBe(true)
})

test('a copied quote comes with its source and a link that opens the book', async () => {
  const [page, otherDevice] = await openOnTwoDevices(application, 'the-tall-chair', [desktop, touchscreen])
  await page.context().grantPermissions(['clipboard-read', 'clipboard-write'])
  // If this request fails, the copied text contains the long link.
  await page.route('**/server/link/', (route) => route.abort())
  await selectWithMouse(page, '#para_2', 'forty people')
  const copyButton = page.locator('.context-menu').getByRole('button', { name: 'Copy', exact: true })
  await copyButton.click()
  const readClipboard = () => page.evaluate(() => navigator.clipboard.readText())
  await expect
    .poll(readClipboard)
    .toContain('forty people\n    \nLinnet Arkwell, "The Tall Chair", 2\n    \nhttp')
  expect(await readClipboard()).not.toContain('/link/')

  await page.unroute('**/server/link/')
  await selectWithMouse(page, '#para_3', 'hands were')
  await copyButton.click()
  await expect.poll(readClipboard).toContain('/link/')
  const [link = ''] = (await readClipboard()).split('\n').slice(-1)
  await otherDevice.goto(link)
  await otherDevice.locator('#para_3').waitFor()
})

test('a highlight stays on its words when a new version of the book adds a paragraph before them', async () => {
  const id = 'renumbered'
  const paragraphs = Array.from({ length: 9 }, (_, index) => `Pond ${index} is full of green frogs.`)
  const publishBook = (text: string[]) =>
    application.server.call('addBook', { id, text: text.join('\n\n'), isListed: true })
  await publishBook(paragraphs)
  const page = await application.newPage(desktop)
  await signInNewUser(page, application.url)
  await page.goto(`${application.url}#/${id}/`)
  await page.locator('.selection-borders').waitFor({ state: 'attached' })
  await selectWithMouse(page, '#para_3', 'green frogs.')
  await page.locator('.context-menu .active-category').click()
  await expect.poll(() => readAnnotatedText(page)).toBe('green frogs.')
  await expect.poll(() => isPublicationDownloaded(page, id)).toBe(true)

  await publishBook(['A new beginning.', ...paragraphs])
  await page.reload()
  await page.locator('#para_1', { hasText: 'A new beginning.' }).waitFor()
  const movedWords = page.locator('#para_4 [data-annotation-id]')
  await expect.poll(async () => (await movedWords.allTextContents()).join('')).toBe('green frogs.')
  await page.context().close()
})
