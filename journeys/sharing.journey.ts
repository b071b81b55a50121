import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { selectWithMouse } from './support/selectWords'
import { useApplication } from './support/useApplication'

const application = useApplication()

async function signIn(): Promise<Page> {
  const page = await application.newPage({ viewport: { width: 1400, height: 900 } })
  const provider = `reader${crypto.randomUUID().slice(0, 8)}`
  const returnURI = encodeURIComponent(application.url)
  await page.goto(`${application.url}server/rest/oauth?provider=${provider}&returnURI=${returnURI}`)
  await page.getByRole('button', { name: 'Remind me later' }).click()
  return page
}

async function extract(page: Page, paragraph: string, words: string): Promise<void> {
  await page.goto(`${application.url}#/the-tall-chair/`)
  await page.locator('.annotation-sidebar').first().waitFor({ state: 'attached' })
  await selectWithMouse(page, paragraph, words)
  await page.locator('.context-menu').getByRole('button', { name: 'Extract' }).click()
}

async function takeOver(page: Page, link: string, isSignedIn = true): Promise<void> {
  await page.goto(link)
  await page.getByRole('link', { name: 'Open in the library' }).click()
  if (!isSignedIn) await page.getByRole('button', { name: 'Google' }).click()
  await page.locator('.book-content-item', { hasText: 'forty people' }).waitFor()
}

const tiles = (page: Page) => page.locator('.compilation-item')

test('excerpts are collected and shared: everybody reads them, and another reader takes them over once', async () => {
  const author = await signIn()
  await extract(author, '#para_2', 'the morning that')
  await author.getByRole('button', { name: 'Create new compilation' }).click()
  await author.getByLabel('Title').fill('Chairs')
  await author.getByRole('button', { name: 'Save', exact: true }).click()
  await author.getByRole('button', { name: 'Chairs' }).waitFor()

  await author.goto(`${application.url}#/extracts/`)
  await author.getByRole('button', { name: 'Compilation menu' }).click()
  await author.getByRole('button', { name: 'Share', exact: true }).click()
  const shown = author.locator('.social-sharing-popup input')
  await expect.poll(() => shown.inputValue()).toContain('/link/')
  const link = await shown.inputValue()
  await author.locator('.social-sharing-popup .button-close').click()
  const anybody = await application.newPage()
  await anybody.goto(link)
  expect(await anybody.locator('blockquote p').allInnerTexts()).toEqual(['the morning that'])

  // Pressed twice, added once.
  await extract(author, '#para_2', 'forty people')
  await tiles(author).dblclick()
  await expect
    .poll(async () => {
      await anybody.reload()
      return anybody.locator('blockquote p').allInnerTexts()
    })
    .toEqual(['the morning that', 'forty people'])

  const other = await application.newPage()
  await takeOver(other, link, false)
  await takeOver(other, link)
  await other.goto(`${application.url}#/extracts/`)
  await other.getByRole('link', { name: /^Chairs/ }).waitFor()
  expect(await tiles(other).count()).toBe(1)
  expect(await tiles(other).innerText()).toMatch(/Chairs\s+2\sselections/)

  // Whoever types an address leaves an open menu behind.
  await author.goto(`${application.url}#/extracts/`)
  await author.reload()
  await author.getByRole('button', { name: 'Compilation menu' }).click()
  await author.getByRole('button', { name: 'Delete compilation' }).waitFor()
  await author.goto(`${application.url}#/the-tall-chair/`)
  await author.locator('#para_2').waitFor()

  await author.goto(`${application.url}#/extracts/`)
  await author.getByRole('button', { name: 'Compilation menu' }).click()
  await author.getByRole('button', { name: 'Delete compilation' }).click()
  await author.locator('.popup-delete-compilation').getByRole('button', { name: 'Delete' }).click()
  await expect
    .poll(async () => {
      await anybody.reload()
      return anybody.locator('h1').innerText()
    })
    .toBe('This compilation is no longer shared')
  expect(await anybody.content()).not.toMatch(/Chairs|forty people/)
  expect(await tiles(other).count()).toBe(1)
})

test('a guest sees what the library shows to everybody, and who signs in for one reads it', async () => {
  const page = await application.newPage()
  await page.request.post(`${application.url}server/test/signInSampleUser`, { data: {} })
  await page.goto(`${application.url}#/extracts/`)
  await tiles(page).first().waitFor()
  expect(await page.locator('.compilation-create-button').count()).toBe(0)
  const menu = page.getByRole('button', { name: 'Compilation menu' })
  expect(await menu.getAttribute('aria-disabled')).toBe('true')

  const filter = page.getByRole('textbox', { name: 'Find compilation...' })
  await filter.fill('zebra')
  await page.getByText('No compilations found').waitFor()
  await filter.fill('bread')
  await tiles(page).first().click()
  await page.getByRole('button', { name: 'Facebook' }).click()
  await page.locator('.book-content-item', { hasText: 'lamps' }).waitFor()
})
