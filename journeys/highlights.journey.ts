import type { Locator, Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { getTestServer } from '../sample/server/testing/getTestServer'
import { openOnTwoDevices } from './support/openOnTwoDevices'
import { readSelectedText, selectWithMouse } from './support/selectWords'
import { signInNewUser } from './support/signInNewUser'
import { useApplication } from './support/useApplication'

const application = useApplication()
const phone = { viewport: { width: 390, height: 844 }, hasTouch: true, isMobile: true }
const desktop = { viewport: { width: 1400, height: 900 } }

const marks = (page: Page) => page.locator('[data-annotation-id]')
const readMarks = async (page: Page): Promise<string> => (await marks(page).allTextContents()).join('')

test('a highlight stays, reaches the other device, and is gone from both when it is deleted there', async () => {
  const [one, two] = await openOnTwoDevices(application, 'the-tall-chair', [desktop, phone])
  await selectWithMouse(one, '#para_2', 'the morning that')
  await one.locator('.context-menu .active-category').click()
  await expect.poll(() => readMarks(two)).toBe('the morning that')
  await one.reload()
  await expect.poll(() => readMarks(one)).toBe('the morning that')

  await marks(two).first().tap()
  await two.locator('.ann-info-popup .btn-delete').tap()
  await expect.poll(() => marks(two).count()).toBe(0)
  await expect.poll(() => marks(one).count()).toBe(0)
})

async function tabTo(page: Page, entry: Locator): Promise<void> {
  await entry.waitFor()
  while (!(await entry.evaluate((element) => element === document.activeElement))) {
    await page.keyboard.press('Tab')
  }
}

test('by keys alone someone marks a place, opens its mark and writes a note', async () => {
  const page = await application.newPage(desktop)
  await signInNewUser(page, application.url)
  await page.goto(`${application.url}#/the-tall-chair/`)
  await page.locator('.selection-borders').waitFor({ state: 'attached' })
  const menu = page.locator('.context-menu')
  const isLeft = () => page.evaluate(() => document.activeElement === document.body)

  await page.keyboard.press('Shift+ArrowRight')
  const place = await readSelectedText(page)
  await tabTo(page, menu.getByRole('button', { name: 'Bookmark' }))
  await page.keyboard.press('Enter')
  await expect.poll(() => page.locator('[data-bookmark-id]').allTextContents()).toContain(place)
  await expect.poll(() => readSelectedText(page)).toBe('')

  await page.keyboard.press('Shift+ArrowRight')
  expect(await readSelectedText(page)).toBe(place)
  await page.keyboard.press('Enter')
  await page.locator('.bookmark-popup').waitFor()
  await page.keyboard.press('Escape')
  await page.locator('.bookmark-popup').waitFor({ state: 'detached' })
  expect(await isLeft()).toBe(true)

  for (const key of ['Shift+ArrowRight', 'ArrowDown', 'Shift+ArrowRight']) await page.keyboard.press(key)
  const words = await readSelectedText(page)
  await tabTo(page, menu.getByRole('button', { name: 'Note' }))
  await page.keyboard.press('Enter')
  const field = page.getByRole('textbox', { name: 'Note description' })
  await field.and(page.locator(':focus')).waitFor()
  await page.keyboard.type('typed')
  await tabTo(page, page.locator('.create-annotation-popup .btn-primary'))
  await page.keyboard.press('Enter')
  await expect.poll(() => readMarks(page)).toBe(words)
  await expect.poll(isLeft).toBe(true)
})

test('a quote is copied with its source and a link that opens the book at its words', async () => {
  const [page, guest] = await openOnTwoDevices(application, 'the-tall-chair', [desktop, phone])
  await page.context().grantPermissions(['clipboard-read', 'clipboard-write'])
  await page.route('**/server/link/', (route) => route.abort())
  await selectWithMouse(page, '#para_2', 'forty people')
  const copy = page.locator('.context-menu').getByRole('button', { name: 'Copy', exact: true })
  await copy.click()
  const read = () => page.evaluate(() => navigator.clipboard.readText())
  await expect.poll(read).toContain('forty people\n    \nLinnet Arkwell, "The Tall Chair", 2\n    \nhttp')
  expect(await read()).not.toContain('/link/')

  await page.unroute('**/server/link/')
  await selectWithMouse(page, '#para_3', 'hands were')
  await copy.click()
  await expect.poll(read).toContain('/link/')
  const [link = ''] = (await read()).split('\n').slice(-1)
  await guest.goto(link)
  await guest.locator('#para_3').waitFor()
})

/** The file map comes last. */
async function isKept(id: string): Promise<boolean> {
  try {
    const publications = await (await navigator.storage.getDirectory()).getDirectoryHandle('publications')
    return Boolean(await (await publications.getDirectoryHandle(id)).getFileHandle('publication.json'))
  } catch {
    return false
  }
}

test('a highlight stays on its words while the open book is brought up to date', async () => {
  const server = getTestServer(new URL(application.url).origin)
  const id = 'renumbered'
  const text = Array.from({ length: 9 }, (_, index) => `Pond ${index} is full of green frogs.`)
  const publish = (paragraphs: string[]) =>
    server.call('addBook', { id, text: paragraphs.join('\n\n'), isListed: true })
  await publish(text)
  const page = await application.newPage(desktop)
  await signInNewUser(page, application.url)
  await page.goto(`${application.url}#/${id}/`)
  await page.locator('.selection-borders').waitFor({ state: 'attached' })
  await selectWithMouse(page, '#para_3', 'green frogs.')
  await page.locator('.context-menu .active-category').click()
  await expect.poll(() => readMarks(page)).toBe('green frogs.')
  await expect.poll(() => page.evaluate(isKept, id)).toBe(true)

  await publish(['A new beginning.', ...text])
  await page.reload()
  await page.locator('#para_1', { hasText: 'A new beginning.' }).waitFor()
  const moved = page.locator('#para_4 [data-annotation-id]')
  await expect.poll(async () => (await moved.allTextContents()).join('')).toBe('green frogs.')
  await page.context().close()
})
