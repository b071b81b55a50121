import { expect, test } from 'vitest'
import { signInAs } from './support/signInAs'
import { useApplication } from './support/useApplication'

const application = useApplication()

test('a visitor gets in while the server is away, also with what the device keeps', async () => {
  const page = await application.newPage()
  await page.clock.install()
  let isAway = true
  let signIns = 0
  await page.route('**/server/**', (route) => {
    if (route.request().url().includes('/skiplogin')) signIns += 1
    return isAway ? route.abort() : route.continue()
  })
  const getRunId = async () => (await page.context().cookies()).find(({ name }) => name === 'runId')

  await page.goto(application.address)
  await page.getByRole('heading', { name: 'Library', exact: true }).waitFor()
  expect([signIns, await getRunId()]).toEqual([1, undefined])

  isAway = false
  await page.clock.fastForward(10_000)
  await expect.poll(getRunId).toBeDefined()
  const book = page.locator('.library-item').filter({ hasText: 'The Tall Chair' }).first()
  await book.waitFor()
  expect(signIns).toBe(2)

  isAway = true
  await page.evaluate(() => localStorage.removeItem('session_session'))
  await page.reload()
  await book.waitFor()
})

test('a book is among the recent ones also when the code of the documents came late', async () => {
  const page = await application.newPage()
  await page.route('**/assets/localAgent*', (route) => route.abort(), { times: 1 })
  const hasFailed = page.waitForEvent('requestfailed', (request) => request.url().includes('localAgent'))
  await page.goto(application.address)
  await hasFailed
  await page.goto(`${application.address}#/the-tall-chair/`)
  await page.locator('[id^=para_]').first().waitFor()
  await page.goto(`${application.address}#/`)
  await page.getByText('Recent', { exact: true }).waitFor()
})

test('a favourite of one tab is one in the other tab, too', async () => {
  const page = await application.newPage()
  await signInAs(page, application.address, { id: 'twotabs', name: 'Ann' })
  const other = await page.context().newPage()
  await other.goto(`${application.address}#/category/favorites/`)
  await other.getByText('No books found').waitFor()
  await page.getByRole('button', { name: 'Add to favorites' }).first().click()
  await other.getByText('The Weather Library').first().waitFor()
})
