import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { desktop } from './support/desktop'
import { getStore } from './support/getStore'
import { signInAs } from './support/signInAs'
import { useApplication } from './support/useApplication'

const application = useApplication()

/** The list from which an editor adds publications. */
const getPicker = (page: Page) => page.locator('.publication-picker')
const addFromPicker = (page: Page, name: string) =>
  getPicker(page).locator('.publication-picker-row', { hasText: name }).getByRole('button').last().click()

async function openSignedIn(id: string, roles: object): Promise<Page> {
  const page = await application.newPage(desktop)
  await signInAs(page, application.url, { id, name: id, ...roles })
  return page
}

test('a saved library set has the same publications in the same order for another administrator', async () => {
  const page = await openSignedIn('ann', { adminRole: true })
  const otherPage = await openSignedIn('ben', { adminRole: true })
  const store = await getStore(page)
  const createSet = () =>
    store.evaluate(({ dispatch }) => dispatch('LibraryStore/createSet').catch(() => 'refused'))
  const setId = await createSet()
  // Each administrator can create only one library set.
  expect(await createSet()).toBe('refused')
  await page.goto(`${application.url}#/developlibraryset/${setId}/`)

  const books = [
    'The Tall Chair',
    'The Weather Library',
    'A Letter by Snail',
    'The Night Baker',
    'A Handful of Sand',
  ]
  for (const book of books) await addFromPicker(page, book)
  const composedItems = page.locator('.composed-item')
  await composedItems.nth(2).locator('.publication-item-name').click()
  await addFromPicker(page, 'The Town That Walked Uphill')
  // The publication is added after the selected one.
  expect(await composedItems.nth(3).getAttribute('class')).toContain('active')
  expect(await getPicker(page).locator('.publication-picker-row.disabled').count()).toBe(6)
  const saveButton = page.locator('.composer-meta').getByRole('button', { name: 'Save' })
  expect(await saveButton.getAttribute('aria-disabled')).toBe('true')
  await page.getByLabel('Name').fill('Evenings')
  await page.getByLabel('Description').fill('One a night.')
  const saveResponse = page.waitForResponse((response) => response.request().method() === 'PUT')
  await saveButton.click()
  await saveResponse

  await otherPage.goto(`${application.url}#/developlibraryset/${setId}/`)
  await otherPage.locator('.composed-item').first().waitFor()
  const savedNames = await otherPage.locator('.composed-item .publication-item-name').allInnerTexts()
  expect(savedNames).toEqual(books.toSpliced(3, 0, 'The Town That Walked Uphill'))
  await otherPage.goto(`${application.url}#/developlibraryset/unknown/`)
  await getPicker(otherPage).locator('.publication-item-wrapper').first().waitFor()
  expect(await otherPage.locator('.composer-column').count()).toBe(0)
})

test('after a reload, a syllabus has the same items in the same order', async () => {
  const page = await openSignedIn('cid', { editorRole: true })
  await page.goto(`${application.url}#/developstudycourse/`)
  await page.locator('.syllabus-meta').waitFor()
  await getPicker(page).getByRole('combobox').first().click()
  await page.getByRole('option', { name: 'Novels' }).click()
  await addFromPicker(page, 'The Tall Chair')
  await addFromPicker(page, 'Section')
  await getPicker(page).getByRole('combobox').first().click()
  await page.getByRole('option', { name: 'All Category' }).click()
  await addFromPicker(page, 'The Ferry Almanac')
  await addFromPicker(page, 'The Night Baker')
  await page.waitForURL(/developstudycourse\/./)

  const section = page.locator('.section-item')
  // Users may double-click "Edit". The second click must not hit the button that replaces it.
  await section.getByRole('button', { name: 'Edit' }).dblclick()
  await section.getByLabel('Title').fill('On the water')
  // Earlier requests can still be running, so this waits for the one with the new title.
  const saveResponse = page.waitForResponse(
    (response) => response.request().postData()?.includes('On the water') ?? false,
  )
  await section.getByRole('button', { name: 'Save' }).click()
  await saveResponse
  await page.reload()
  await section.waitFor()
  const titles = await page.locator('.syllabus-item h2').allInnerTexts()
  expect(titles).toEqual(['The Tall Chair', 'On the water', 'The Night Baker'])
})

test('a new study class starts on the current day of the local time zone, and its creator is the teacher', async () => {
  // In this time zone, the date is not the same as in UTC.
  const timezoneId = new Date().getUTCHours() < 11 ? 'Pacific/Pago_Pago' : 'Pacific/Kiritimati'
  const page = await application.open('', { ...desktop, timezoneId })
  await page.locator('.library-item').first().waitFor({ state: 'attached' })
  const today = await page.evaluate(() => new Date().toLocaleDateString('sv'))
  const store = await getStore(page)
  await store.evaluate(({ dispatch }) =>
    dispatch('ManagePopupStore/openPopup', { name: 'CreateStudyCourse', popupContext: {} }),
  )
  await page.locator('.begin-new-course-start button').click()
  const dialog = page.getByRole('dialog')
  await dialog.getByRole('button', { name: 'Next' }).click()
  await dialog.getByText('The Tall Chair').click()
  await dialog.getByRole('button', { name: 'Next' }).click()
  expect(await dialog.getByLabel('Course Starts:').inputValue()).toBe(today)
  await dialog.getByRole('button', { name: 'Create' }).click()
  await dialog.waitFor({ state: 'detached' })

  const studyClass = await store.evaluate(async ({ dispatch, getters }) => {
    await dispatch('LibraryStore/initState', { managePublicationsState: 'study' })
    const [record] = getters['LibraryStore/getLibraryState'].studyCourses
    const { userRole, classProperties } = await dispatch('StudyClassStore/retrieveClassData', {
      classId: record?.id ?? '',
    })
    return { userRole, classProperties }
  })
  expect(studyClass).toMatchObject({
    userRole: 'Teacher',
    classProperties: { scheduledAt: Date.parse(today), publicationId: 'the-tall-chair' },
  })
})
