import type { Page } from 'playwright-core'
import { test } from 'vitest'
import { giveServer } from './support/giveServer'
import { useApplication } from './support/useApplication'

const application = useApplication()

const openFromLibrary = (page: Page, title: string) =>
  page.locator('.library-item', { hasText: title }).first().locator('img').first().click()

test('whoever leaves a book before its text is there reads the next one at once', async () => {
  const page = await application.newPage()
  const server = await giveServer(page, application.address)
  await server.call('interfere', { address: 'chunked/half-a-map', hold: true })
  await page.goto(application.address)
  await openFromLibrary(page, 'Half a Map')
  const loadingLine = page.locator('.loader-wrapper')
  await loadingLine.waitFor()
  await page.getByRole('heading', { name: 'Half a Map' }).waitFor()
  await page.goBack()

  await openFromLibrary(page, 'The Orchard Accounts')
  await page.locator('.book-content-item', { hasText: 'The year in which my uncle' }).waitFor()
  await loadingLine.waitFor({ state: 'detached' })
})
