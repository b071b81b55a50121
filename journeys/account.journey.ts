import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { getStore } from './support/getStore'
import { phone } from './support/phone'
import { signInAs } from './support/signInAs'
import { useApplication } from './support/useApplication'

const application = useApplication()
const password = 'Quillfeather7'

interface Mail {
  to: string
  link: string
}

async function openSignIn(page: Page): Promise<void> {
  await page.getByRole('button', { name: /menu/i }).first().click()
  await page.getByText('Sign in / Sign up').click()
}

async function openLibrary(page: Page): Promise<void> {
  await page.goto(`${application.url}#/library/`)
  await page.locator('.library-item').first().waitFor()
}

/** The number of the paragraph at which the reader is. */
async function findPlace(page: Page): Promise<number> {
  const area = await page.locator('.book-scroll-block').getAttribute('data-reading-area')
  return Number(/\d+/.exec(area ?? '')?.[0])
}

async function expectBookAt(page: Page, place: number): Promise<void> {
  await page.getByText('Recent', { exact: true }).waitFor()
  await page.goto(`${application.url}#/the-tall-chair/`)
  // A line more or less fits above it on another day.
  await expect.poll(async () => Math.abs((await findPlace(page)) - place)).toBeLessThan(4)
}

test.each([
  { name: 'at a desk', profile: { viewport: { width: 1400, height: 900 } } },
  { name: 'on a phone', profile: phone },
])('a guest $name signs up and goes on in his book, here and elsewhere', async ({ name, profile }) => {
  const email = `${name.replaceAll(' ', '-')}@garden.example`
  const page = await application.open('#/the-tall-chair/', profile)
  // There is nothing to scroll while only the first paragraphs are drawn.
  await page.locator('#para_20').waitFor({ state: 'attached' })
  let place = 0
  while (place < 15) {
    const seen = place
    await page.evaluate(() => scrollBy(0, innerHeight))
    await expect.poll(() => findPlace(page)).toBeGreaterThan(seen)
    place = await findPlace(page)
  }
  await openLibrary(page)
  await openSignIn(page)
  await page.getByRole('tab', { name: 'Sign Up' }).click()
  const form = page.getByRole('dialog')
  await form.locator('[name=registrationFullName]').fill('Ada Vole')
  await form.locator('[name=registrationEmail]').fill(email)
  await form.locator('[name=registrationPassword]').fill(password)
  await form.locator('[type=submit]').click()
  await page.getByText('Please verify email').waitFor()
  const resent = page.waitForResponse((response) => response.url().includes('registeremail'))
  await page.getByText('Resend').click()
  await resent

  const answer = await page.request.post(`${application.url}server/test/consumeEmails`, { data: {} })
  const mails = ((await answer.json()) as Mail[]).filter(({ to }) => to === email)
  expect(mails).toHaveLength(2)
  await page.goto(mails[1]?.link ?? '')
  await page.getByText('Your account has been confirmed!').waitFor()
  await page.goto('about:blank')
  await openLibrary(page)
  await page.getByText('Remind me later').click()
  await expectBookAt(page, place)

  const elsewhere = await application.open('#/account/', profile)
  const dialog = elsewhere.getByRole('dialog')
  await dialog.getByRole('tab', { name: 'Sign In' }).click()
  await dialog.locator('[type=email]').fill(email)
  await dialog.locator('[type=password]').fill(password)
  await elsewhere.route('**/session/email*', (route) => route.abort(), { times: 1 })
  await dialog.locator('[type=submit]').click()
  await elsewhere.getByRole('status').getByText('Something went wrong').waitFor()
  await dialog.locator('[type=submit]').click()
  await elsewhere.getByText('Remind me later').click()
  const ownName = elsewhere.getByLabel('Name', { exact: true })
  await expect.poll(() => ownName.inputValue()).toBe('Ada Vole')
  await ownName.fill('Ada 2')
  const about = elsewhere.locator('.about-user')
  await about.getByText('Teacher').click()
  await about.getByLabel('18+').check()
  const isSaved = elsewhere.waitForResponse(/saveUserSegmentationData/)
  await about.getByRole('button', { name: 'Save changes' }).click()
  await isSaved
  // Otherwise he would be asked whether the typed one may go.
  await ownName.fill('Ada Vole')
  await openLibrary(elsewhere)
  await expectBookAt(elsewhere, place)
})

test('an administrator makes an editor of a reader, who may then compose courses', async () => {
  const reader = await application.newPage()
  await signInAs(reader, application.url, { id: 'mole', name: 'Mole' })
  const composer = `${application.url}#/developstudycourse/`
  await reader.goto(composer)
  await expect.poll(() => reader.url()).not.toContain('developstudycourse')

  const page = await application.newPage()
  await signInAs(page, application.url, { id: 'owl', name: 'Owl', adminRole: true })
  // No page offers this popup.
  const store = await getStore(page)
  await store.evaluate(({ dispatch }) =>
    dispatch('ManagePopupStore/openPopup', { name: 'ProfilePopup', popupContext: { userId: 'mole' } }),
  )
  const popup = page.getByRole('dialog')
  await popup.getByLabel('Editor').check()
  await popup.getByRole('button', { name: 'Save' }).click()
  await popup.waitFor({ state: 'detached' })

  await reader.goto(composer)
  await reader.locator('.composer-meta').waitFor()
})
