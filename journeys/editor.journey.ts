import { expect, test } from 'vitest'
import { phone } from './support/phone'
import { signInAs } from './support/signInAs'
import { useApplication } from './support/useApplication'

const application = useApplication()

const administrator = { id: 'librarian', name: 'Ottoline Marsh', adminRole: true }
/** One grey point. */
const picture = Buffer.from(
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNkYPhfDwAChwGA60e6kgAAAABJRU5ErkJggg==',
  'base64',
)

test('what an administrator writes about an author and a book is there for every reader', async () => {
  const desk = await application.newPage({ viewport: { width: 1400, height: 900 } })
  await signInAs(desk, application.url, administrator)
  await desk.goto(`${application.url}#/manageAuthors/`)
  await desk.getByRole('table').getByRole('link', { name: 'Linnet Arkwell' }).click()

  const biography = desk.getByRole('region', { name: 'Biography' })
  const text = biography.locator('.ql-editor')
  await text.getByText('quarrelled').waitFor()
  await biography.getByRole('button', { name: 'Regenerate with AI' }).click()
  await text.getByText('Books in this library').waitFor()
  await text.getByText('Books in this library').dblclick({ position: { x: 12, y: 10 } })
  await biography.getByRole('button', { name: 'bold' }).click()
  await desk
    .locator('input[type=file]')
    .setInputFiles({ name: 'a.png', mimeType: 'image/png', buffer: picture })
  const isSaved = (path: string) => desk.waitForResponse((response) => response.url().includes(path))
  const uploaded = desk.getByAltText('Image', { exact: true })
  await expect.poll(() => uploaded.getAttribute('src')).not.toContain('.svg')
  const savedAuthor = isSaved('saveAuthor')
  await desk.getByRole('button', { name: 'Save' }).click()
  await savedAuthor

  const reader = await application.open('#/library/', phone)
  const card = reader.locator('.library-item').filter({ hasText: 'The Tall Chair' }).first()
  await card.getByRole('link', { name: 'Linnet Arkwell', exact: true }).click()
  const shown = reader.locator('#bio-section')
  await shown.getByText('Books in this library').waitFor()
  expect(await shown.locator('p').count()).toBeGreaterThan(2)
  expect(await shown.locator('strong').innerText()).toBe('Linnet')
  const address = await uploaded.getAttribute('src')
  expect(await reader.getByAltText('author-avatar').getAttribute('src')).toBe(address)

  await desk.goto(`${application.url}#/manageBooks/`)
  await desk.getByRole('textbox', { name: 'Filter by book title or author...' }).fill('night baker')
  await desk.getByRole('table').getByRole('link', { name: 'The Night Baker' }).click()
  const save = desk.getByRole('button', { name: 'Save' })
  await desk.getByRole('heading', { name: 'The Night Baker' }).waitFor()
  expect(await save.getAttribute('aria-disabled')).toBe('true')
  await desk.getByRole('button', { name: 'Regenerate', exact: true }).click()
  await expect.poll(() => save.getAttribute('aria-disabled')).toBeNull()
  const savedBook = isSaved('saveBook')
  await save.click()
  await savedBook
  await reader.goto(`${application.url}#/the-night-baker/`)
  await reader.locator('.book-meta-tabs').getByText('Author', { exact: true }).click()
  await reader.getByText('Dorrie Vane. Books in this library: 4').waitFor()
})
