/*
 * Follows a shared compilation from creation to deletion, and checks what a guest can do with the
 * default ones. In the first test, the link that the author copies from the sharing popup connects
 * three pages: the author's, a public page that reloads to see changes, and that of another user
 * who imports the compilation. Its steps build on each other, so the excerpts must exist before
 * the import, and the deletion comes last.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { desktop } from './support/desktop'
import { selectWithMouse } from './support/selectWords'
import { signInNewUser } from './support/signInNewUser'
import { useApplication } from './support/useApplication'

const application = useApplication()

/** Selects words, and clicks the button that adds them to a compilation. */
async function extractWords(page: Page, paragraph: string, words: string): Promise<void> {
  await page.goto(`${application.url}#/the-tall-chair/`)
  // Attached is enough here, because the sidebar need not be visible.
  await page.locator('.annotation-sidebar').first().waitFor({ state: 'attached' })
  // This also checks that exactly these words are highlighted, so the menu below belongs to the
  // right selection.
  await selectWithMouse(page, paragraph, words)
  await page.locator('.context-menu').getByRole('button', { name: 'Extract' }).click()
}

/** Imports a compilation from its public page. A guest has to sign in first. */
async function importCompilation(page: Page, link: string, isSignedIn: boolean): Promise<void> {
  await page.goto(link)
  await page.getByRole('link', { name: 'Open in the library' }).click()
  // For a signed-in user this click would wait for a button that does not come, and time out.
  if (!isSignedIn) await page.getByRole('button', { name: 'Google' }).click()
  // These words are the second excerpt, so the import works only after the author has added it.
  await page.locator('.book-content-item', { hasText: 'forty people' }).waitFor()
}

const getCompilations = (page: Page) => page.locator('.compilation-item')

test('a shared compilation is public until its author deletes it, and another user can import it once', async () => {
  const author = await application.newPage(desktop)
  await signInNewUser(author, application.url)
  await extractWords(author, '#para_2', 'the morning that')
  await author.getByRole('button', { name: 'Create new compilation' }).click()
  await author.getByLabel('Title').fill('Chairs')
  await author.getByRole('button', { name: 'Save', exact: true }).click()
  // The new title appears as a button, which shows that the compilation exists before the page
  // moves on.
  await author.getByRole('button', { name: 'Chairs' }).waitFor()

  await author.goto(`${application.url}#/extracts/`)
  await author.getByRole('button', { name: 'Compilation menu' }).click()
  await author.getByRole('button', { name: 'Share', exact: true }).click()
  const linkField = author.locator('.social-sharing-popup input')
  // Reading the value does not wait for the link, so the test polls until the field contains one.
  await expect.poll(() => linkField.inputValue()).toContain('/link/')
  const link = await linkField.inputValue()
  await author.locator('.social-sharing-popup .button-close').click()
  const publicPage = await application.newPage()
  await publicPage.goto(link)
  expect(await publicPage.locator('blockquote p').allInnerTexts()).toEqual(['the morning that'])

  // A double click must add the excerpt only once.
  await extractWords(author, '#para_2', 'forty people')
  await getCompilations(author).dblclick()
  await expect
    .poll(async () => {
      // Each attempt loads the page again, so the check does not depend on the public page
      // updating itself.
      await publicPage.reload()
      return publicPage.locator('blockquote p').allInnerTexts()
    })
    .toEqual(['the morning that', 'forty people'])

  const otherUser = await application.newPage()
  await importCompilation(otherUser, link, false)
  // The page is still signed in from the first import, so this one repeats it for the same user.
  await importCompilation(otherUser, link, true)
  await otherUser.goto(`${application.url}#/extracts/`)
  await otherUser.getByRole('link', { name: /^Chairs/ }).waitFor()
  // Counting does not wait, hence the wait for the link above. Two imports must leave one item.
  expect(await getCompilations(otherUser).count()).toBe(1)
  expect(await getCompilations(otherUser).innerText()).toMatch(/Chairs\s+2\sselections/)

  // An open menu must not prevent the user from opening another URL.
  await author.goto(`${application.url}#/extracts/`)
  // A change of the hash alone keeps the document, so only this reload starts the application
  // anew.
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
      await publicPage.reload()
      return publicPage.locator('h1').innerText()
    })
    .toBe('This compilation is no longer shared')
  // The content is the whole HTML, so the title and the excerpt must not remain in hidden elements
  // or metadata either.
  expect(await publicPage.content()).not.toMatch(/Chairs|forty people/)
  expect(await getCompilations(otherUser).count()).toBe(1)
})

test('a guest sees the default compilations, and can read them after signing in', async () => {
  const page = await application.newPage()
  await application.server.call('signInSampleUser')
  await page.goto(`${application.url}#/extracts/`)
  await getCompilations(page).first().waitFor()
  expect(await page.locator('.compilation-create-button').count()).toBe(0)
  const menuButton = page.getByRole('button', { name: 'Compilation menu' })
  expect(await menuButton.getAttribute('aria-disabled')).toBe('true')

  const filter = page.getByRole('textbox', { name: 'Find compilation...' })
  await filter.fill('zebra')
  // Seeing the message first proves that the filter works before the next word replaces this one.
  await page.getByText('No compilations found').waitFor()
  await filter.fill('bread')
  await getCompilations(page).first().click()
  // The click on a compilation leads a guest to the sign-in. Afterwards its text must appear
  // without a second click.
  await page.getByRole('button', { name: 'Facebook' }).click()
  await page.locator('.book-content-item', { hasText: 'lamps' }).waitFor()
})
