import { expect, test } from 'vitest'
import { getStore } from './support/getStore'
import { readAnnotatedText } from './support/readAnnotatedText'
import { selectWithMouse } from './support/selectWords'
import { signInAs } from './support/signInAs'
import { useApplication } from './support/useApplication'

const application = useApplication()

test('the library opens while the server is unreachable, and has its books from the last visit', async () => {
  application.expectErrors(
    'invalid credentials',
    'Init Favourite Publications failed',
    'The server refused AssessmentResults',
  )
  const page = await application.newPage()
  await page.clock.install()
  let isUnreachable = true
  let signInCount = 0
  await page.route('**/server/**', (route) => {
    if (route.request().url().includes('/skiplogin')) signInCount += 1
    return isUnreachable ? route.abort() : route.continue()
  })
  const getRunId = async () => (await page.context().cookies()).find(({ name }) => name === 'runId')

  await page.goto(application.url)
  await page.getByRole('heading', { name: 'Library', exact: true }).waitFor()
  expect(signInCount).toBe(1)
  expect(await getRunId()).toBeUndefined()

  isUnreachable = false
  await page.clock.fastForward(10_000)
  await expect.poll(getRunId).toBeDefined()
  const book = page.locator('.library-item').filter({ hasText: 'The Tall Chair' }).first()
  await book.waitFor()
  expect(signInCount).toBe(2)

  // The catalogue is stored soon after the library appears. After a reload, it is certainly on the device.
  await page.reload()
  await book.waitFor()
  isUnreachable = true
  await page.evaluate(() => localStorage.removeItem('session_session'))
  await page.reload()
  await book.waitFor()
})

test('an opened book is listed as recent, even if the code for documents failed to load at first', async () => {
  application.expectErrors('invalid credentials', 'Init Favourite Publications failed')
  const page = await application.newPage()
  await page.route('**/assets/localAgent*', (route) => route.abort(), { times: 1 })
  const failure = page.waitForEvent('requestfailed', (request) => request.url().includes('localAgent'))
  await page.goto(application.url)
  await failure
  await page.goto(`${application.url}#/the-tall-chair/`)
  await page.locator('[id^=para_]').first().waitFor()
  await page.goto(`${application.url}#/`)
  await page.getByText('Recent', { exact: true }).waitFor()
})

test('a favourite that is added in one tab appears in the other one', async () => {
  const page = await application.newPage()
  await signInAs(page, application.url, { id: 'twotabs', name: 'Ann' })
  const otherTab = await page.context().newPage()
  await otherTab.goto(`${application.url}#/category/favorites/`)
  await otherTab.getByRole('status').filter({ hasText: 'No books found' }).waitFor()
  await page.getByRole('button', { name: 'Add to favorites' }).first().click()
  await otherTab.getByText('The Weather Library').first().waitFor()
})

test('if the session ends while the user reads, a message says so, and new highlights are kept', async () => {
  application.expectErrors('The response is not a list', 'The server has sent no profile')
  const page = await application.newPage()
  await signInAs(page, application.url, { id: 'vole', name: 'Vole' })
  await page.goto(`${application.url}#/the-tall-chair/`)
  await page.locator('#para_2').waitFor()
  const store = await getStore(page)
  const sessionId = await store.evaluate(({ getters }) => getters['UserStore/getSessionId'])
  await page.request.delete(`${application.url}server/rest/session?SID=${sessionId}`)
  await selectWithMouse(page, '#para_2', 'the morning that')
  await page.locator('.context-menu .active-category').click()
  // Loads the user's profile, as the application does every five minutes. It then notices that the session has ended.
  await store.evaluate(({ dispatch }) => dispatch('UserStore/actualizeUser'))
  await page.getByRole('button', { name: 'Sign in' }).click()

  // Lets any password sign in this user.
  const session = await application.server.call('signIn', { id: 'vole' })
  await application.server.call('intercept', { url: 'session/email', response: { body: session } })
  const form = page.getByRole('dialog')
  await form.locator('[type=email]').fill('vole@garden.example')
  await form.locator('[type=password]').fill('Quillfeather7')
  await page.getByText('Your session has ended').waitFor()
  await form.locator('[type=submit]').click()
  await expect.poll(() => readAnnotatedText(page)).toBe('the morning that')
})
