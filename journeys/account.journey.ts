import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { desktop } from './support/desktop'
import { getStore } from './support/getStore'
import { phone } from './support/phone'
import { signInAs } from './support/signInAs'
import { useApplication } from './support/useApplication'

const application = useApplication()
const password = 'Quillfeather7'

async function openSignInPopup(page: Page): Promise<void> {
  await page.getByRole('button', { name: /menu/i }).first().click()
  await page.getByText('Sign in / Sign up').click()
}

async function openLibrary(page: Page): Promise<void> {
  await page.goto(`${application.url}#/library/`)
  await page.locator('.library-item').first().waitFor()
}

/** Returns the number of the first visible paragraph. */
async function getFirstVisibleParagraph(page: Page): Promise<number> {
  const area = await page.locator('.book-scroll-block').getAttribute('data-reading-area')
  return Number(/\d+/.exec(area ?? '')?.[0])
}

/** Waits until the library lists a recent book, then expects the book to open near this paragraph. */
async function expectReadingPosition(page: Page, paragraph: number): Promise<void> {
  await page.getByText('Recent', { exact: true }).waitFor()
  await page.goto(`${application.url}#/the-tall-chair/`)
  // The visible area can start a little earlier or later than before.
  await expect.poll(async () => Math.abs((await getFirstVisibleParagraph(page)) - paragraph)).toBeLessThan(4)
}

test.each([
  { device: 'desktop', profile: desktop },
  { device: 'phone', profile: phone },
])(
  'a guest who signs up keeps the reading position, also on another device ($device)',
  async ({ device, profile }) => {
    const email = `${device}@garden.example`
    const page = await application.open('#/the-tall-chair/', profile)
    // The page cannot scroll until more than the first paragraphs are rendered.
    await page.locator('#para_20').waitFor({ state: 'attached' })
    let paragraph = 0
    while (paragraph < 15) {
      const previous = paragraph
      await page.evaluate(() => scrollBy(0, innerHeight))
      await expect.poll(() => getFirstVisibleParagraph(page)).toBeGreaterThan(previous)
      paragraph = await getFirstVisibleParagraph(page)
    }
    await openLibrary(page)
    await openSignInPopup(page)
    await page.getByRole('tab', { name: 'Sign Up' }).click()
    const form = page.getByRole('dialog')
    await form.locator('[name=registrationFullName]').fill('Ada Vole')
    await form.locator('[name=registrationEmail]').fill(email)
    await form.locator('[name=registrationPassword]').fill(password)
    await form.locator('[type=submit]').click()
    await page.getByText('Please verify email').waitFor()
    const resendResponse = page.waitForResponse((response) => response.url().includes('registeremail'))
    await page.getByText('Resend').click()
    await resendResponse

    const emails = (await application.server.call('consumeEmails')).filter(({ to }) => to === email)
    expect(emails).toHaveLength(2)
    await page.goto(emails[1]?.link ?? '')
    await page.getByText('Your account has been confirmed!').waitFor()
    await page.goto('about:blank')
    await openLibrary(page)
    await page.getByText('Remind me later').click()
    await expectReadingPosition(page, paragraph)

    const otherDevice = await application.open('#/account/', profile)
    const dialog = otherDevice.getByRole('dialog')
    await dialog.getByRole('tab', { name: 'Sign In' }).click()
    await dialog.locator('[type=email]').fill(email)
    await dialog.locator('[type=password]').fill(password)
    await otherDevice.route('**/session/email*', (route) => route.abort(), { times: 1 })
    await dialog.locator('[type=submit]').click()
    await otherDevice.getByRole('status').getByText('Something went wrong').waitFor()
    await dialog.locator('[type=submit]').click()
    await otherDevice.getByText('Remind me later').click()
    const nameField = otherDevice.getByLabel('Name', { exact: true })
    await expect.poll(() => nameField.inputValue()).toBe('Ada Vole')
    await nameField.fill('Ada 2')
    const about = otherDevice.locator('.about-user')
    await about.getByText('Teacher').click()
    await about.getByLabel('18+').check()
    const saveResponse = otherDevice.waitForResponse(/saveUserSegmentationData/)
    await about.getByRole('button', { name: 'Save changes' }).click()
    await saveResponse
    // With another name than the saved one, the page would ask whether to discard it.
    await nameField.fill('Ada Vole')
    await openLibrary(otherDevice)
    await expectReadingPosition(otherDevice, paragraph)
  },
)

test('a user can create a syllabus after an administrator has made them an editor', async () => {
  const userPage = await application.newPage()
  await signInAs(userPage, application.url, { id: 'mole', name: 'Mole' })
  const syllabusUrl = `${application.url}#/developstudycourse/`
  await userPage.goto(syllabusUrl)
  await expect.poll(() => userPage.url()).not.toContain('developstudycourse')

  const page = await application.newPage()
  await signInAs(page, application.url, { id: 'owl', name: 'Owl', adminRole: true })
  // No page has a button for this popup.
  const store = await getStore(page)
  await store.evaluate(({ dispatch }) =>
    dispatch('ManagePopupStore/openPopup', { name: 'ProfilePopup', popupContext: { userId: 'mole' } }),
  )
  const popup = page.getByRole('dialog')
  await popup.getByLabel('Editor').check()
  await popup.getByRole('button', { name: 'Save' }).click()
  await popup.waitFor({ state: 'detached' })

  await userPage.goto(syllabusUrl)
  await userPage.locator('.composer-meta').waitFor()
})
