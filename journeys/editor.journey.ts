import { expect, test } from 'vitest'
import { desktop } from './support/desktop'
import { phone } from './support/phone'
import { signInAs } from './support/signInAs'
import { useApplication } from './support/useApplication'

const application = useApplication()

const administrator = { id: 'librarian', name: 'Ottoline Marsh', adminRole: true }
/** A PNG file with a single grey pixel. */
const imageFile = Buffer.from(
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNkYPhfDwAChwGA60e6kgAAAABJRU5ErkJggg==',
  'base64',
)

test('all users see the texts about an author and a book that an administrator has saved', async () => {
  const adminPage = await application.newPage(desktop)
  await signInAs(adminPage, application.url, administrator)
  await adminPage.goto(`${application.url}#/manageAuthors/`)
  await adminPage.getByRole('table').getByRole('link', { name: 'Linnet Arkwell' }).click()

  const biography = adminPage.getByRole('region', { name: 'Biography' })
  const biographyText = biography.locator('.ql-editor')
  await biographyText.getByText('quarrelled').waitFor()
  await biography.getByRole('button', { name: 'Regenerate with AI' }).click()
  await biographyText.getByText('Books in this library').waitFor()
  // Selects the first word, "Linnet", to make it bold.
  await biographyText.getByText('Books in this library').dblclick({ position: { x: 12, y: 10 } })
  await biography.getByRole('button', { name: 'bold' }).click()
  await adminPage
    .locator('input[type=file]')
    .setInputFiles({ name: 'a.png', mimeType: 'image/png', buffer: imageFile })
  const waitForSave = (path: string) => adminPage.waitForResponse((response) => response.url().includes(path))
  const uploadedImage = adminPage.getByAltText('Image', { exact: true })
  await expect.poll(() => uploadedImage.getAttribute('src')).not.toContain('.svg')
  const authorResponse = waitForSave('saveAuthor')
  await adminPage.getByRole('button', { name: 'Save' }).click()
  await authorResponse

  const userPage = await application.open('#/library/', phone)
  const card = userPage.locator('.library-item').filter({ hasText: 'The Tall Chair' }).first()
  await card.getByRole('link', { name: 'Linnet Arkwell', exact: true }).click()
  const shownBiography = userPage.locator('#bio-section')
  await shownBiography.getByText('Books in this library').waitFor()
  expect(await shownBiography.locator('p').count()).toBeGreaterThan(2)
  expect(await shownBiography.locator('strong').innerText()).toBe('Linnet')
  const imageUrl = await uploadedImage.getAttribute('src')
  expect(await userPage.getByAltText('author-avatar').getAttribute('src')).toBe(imageUrl)

  await adminPage.goto(`${application.url}#/manageBooks/`)
  await adminPage.getByRole('textbox', { name: 'Filter by book title or author...' }).fill('night baker')
  await adminPage.getByRole('table').getByRole('link', { name: 'The Night Baker' }).click()
  const saveButton = adminPage.getByRole('button', { name: 'Save' })
  await adminPage.getByRole('heading', { name: 'The Night Baker' }).waitFor()
  expect(await saveButton.getAttribute('aria-disabled')).toBe('true')
  await adminPage.getByRole('button', { name: 'Regenerate', exact: true }).click()
  await expect.poll(() => saveButton.getAttribute('aria-disabled')).toBeNull()
  const bookResponse = waitForSave('saveBook')
  await saveButton.click()
  await bookResponse
  await userPage.goto(`${application.url}#/the-night-baker/`)
  await userPage.locator('.book-meta-tabs').getByText('Author', { exact: true }).click()
  await userPage.getByText('Dorrie Vane. Books in this library: 4').waitFor()
})
