import { expect, test } from 'vitest'
import { getStore } from './support/getStore'
import { selectWithMouse } from './support/selectWords'
import { signInAs } from './support/signInAs'
import { useApplication } from './support/useApplication'

const application = useApplication()

test('a visitor gets in while the server is away, also with what the device keeps', async () => {
  application.expectErrors(
    'invalid credentials',
    'Nobody keeps the favourites',
    'The server refused AssessmentResults',
  )
  const page = await application.newPage()
  await page.clock.install()
  let isAway = true
  let signIns = 0
  await page.route('**/server/**', (route) => {
    if (route.request().url().includes('/skiplogin')) signIns += 1
    return isAway ? route.abort() : route.continue()
  })
  const getRunId = async () => (await page.context().cookies()).find(({ name }) => name === 'runId')

  await page.goto(application.url)
  await page.getByRole('heading', { name: 'Library', exact: true }).waitFor()
  expect([signIns, await getRunId()]).toEqual([1, undefined])

  isAway = false
  await page.clock.fastForward(10_000)
  await expect.poll(getRunId).toBeDefined()
  const book = page.locator('.library-item').filter({ hasText: 'The Tall Chair' }).first()
  await book.waitFor()
  expect(signIns).toBe(2)

  // The device keeps the library soon after it was shown, and has it for certain on the next visit.
  await page.reload()
  await book.waitFor()
  isAway = true
  await page.evaluate(() => localStorage.removeItem('session_session'))
  await page.reload()
  await book.waitFor()
})

test('a book is among the recent ones also when the code of the documents came late', async () => {
  application.expectErrors('invalid credentials', 'Nobody keeps the favourites')
  const page = await application.newPage()
  await page.route('**/assets/localAgent*', (route) => route.abort(), { times: 1 })
  const hasFailed = page.waitForEvent('requestfailed', (request) => request.url().includes('localAgent'))
  await page.goto(application.url)
  await hasFailed
  await page.goto(`${application.url}#/the-tall-chair/`)
  await page.locator('[id^=para_]').first().waitFor()
  await page.goto(`${application.url}#/`)
  await page.getByText('Recent', { exact: true }).waitFor()
})

test('a favourite of one tab is one in the other tab, too', async () => {
  const page = await application.newPage()
  await signInAs(page, application.url, { id: 'twotabs', name: 'Ann' })
  const other = await page.context().newPage()
  await other.goto(`${application.url}#/category/favorites/`)
  await other.getByRole('status').filter({ hasText: 'No books found' }).waitFor()
  await page.getByRole('button', { name: 'Add to favorites' }).first().click()
  await other.getByText('The Weather Library').first().waitFor()
})

test('whom the server signs out while he reads is told so, and gets back to his page with what he marked', async () => {
  application.expectErrors('The response is not a list', 'The server has sent no profile')
  const page = await application.newPage()
  const ask = async (action: string, data: object) =>
    (await page.request.post(`${application.url}server/test/${action}`, { data })).json()
  await signInAs(page, application.url, { id: 'vole', name: 'Vole' })
  await page.goto(`${application.url}#/the-tall-chair/`)
  await page.locator('#para_2').waitFor()
  const store = await getStore(page)
  const sessionId = await store.evaluate(({ getters }) => getters['UserStore/getSessionId'])
  await page.request.delete(`${application.url}server/rest/session?SID=${sessionId}`)
  await selectWithMouse(page, '#para_2', 'the morning that')
  await page.locator('.context-menu .active-category').click()
  // As every five minutes.
  await store.evaluate(({ dispatch }) => dispatch('UserStore/actualizeUser'))
  await page.getByRole('button', { name: 'Sign in' }).click()

  await ask('intercept', { url: 'session/email', response: { body: await ask('signIn', { id: 'vole' }) } })
  const form = page.getByRole('dialog')
  await form.locator('[type=email]').fill('vole@garden.example')
  await form.locator('[type=password]').fill('Quillfeather7')
  await page.getByText('Your session has ended').waitFor()
  await form.locator('[type=submit]').click()
  await expect
    .poll(async () => (await page.locator('[data-annotation-id]').allTextContents()).join(''))
    .toBe('the morning that')
})
