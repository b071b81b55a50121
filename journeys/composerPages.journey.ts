import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { getStore } from './support/getStore'
import { signInAs } from './support/signInAs'
import { useApplication } from './support/useApplication'

const application = useApplication()
const window = { viewport: { width: 1400, height: 900 } }

const picker = (page: Page) => page.locator('.publication-picker')
const add = (page: Page, name: string) =>
  picker(page).locator('.publication-picker-row', { hasText: name }).getByRole('button').last().click()

async function openAs(id: string, roles: object): Promise<Page> {
  const page = await application.newPage(window)
  await signInAs(page, application.url, { id, name: id, ...roles })
  return page
}

test('a library set is composed, and the next administrator finds it as it was saved', async () => {
  const page = await openAs('ann', { adminRole: true })
  const colleague = await openAs('ben', { adminRole: true })
  const store = await getStore(page)
  const createSet = () =>
    store.evaluate(({ dispatch }) => dispatch('LibraryStore/createSet').catch(() => 'refused'))
  const setId = await createSet()
  expect(await createSet()).toBe('refused')
  await page.goto(`${application.url}#/developlibraryset/${setId}/`)

  const books = [
    'The Tall Chair',
    'The Weather Library',
    'A Letter by Snail',
    'The Night Baker',
    'A Handful of Sand',
  ]
  for (const book of books) await add(page, book)
  const composed = page.locator('.composed-item')
  const listed = (shown: Page) => shown.locator('.composed-item .publication-item-name').allInnerTexts()
  await composed.nth(2).locator('.publication-item-name').click()
  await add(page, 'The Town That Walked Uphill')
  expect(await composed.nth(3).getAttribute('class')).toContain('active')
  expect(await picker(page).locator('.publication-picker-row.disabled').count()).toBe(6)
  const save = page.locator('.composer-meta').getByRole('button', { name: 'Save' })
  expect(await save.getAttribute('aria-disabled')).toBe('true')
  await page.getByLabel('Name').fill('Evenings')
  await page.getByLabel('Description').fill('One a night.')
  const saved = page.waitForResponse((response) => response.request().method() === 'PUT')
  await save.click()
  await saved

  await colleague.goto(`${application.url}#/developlibraryset/${setId}/`)
  await colleague.locator('.composed-item').first().waitFor()
  expect(await listed(colleague)).toEqual(books.toSpliced(3, 0, 'The Town That Walked Uphill'))
  await colleague.goto(`${application.url}#/developlibraryset/nothing/`)
  await picker(colleague).locator('.publication-item-wrapper').first().waitFor()
  expect(await colleague.locator('.composer-column').count()).toBe(0)
})

test('a study course is there again after a reload, with its items in their order', async () => {
  const page = await openAs('cid', { editorRole: true })
  await page.goto(`${application.url}#/developstudycourse/`)
  await page.locator('.syllabus-meta').waitFor()
  await picker(page).getByRole('combobox').first().click()
  await page.getByRole('option', { name: 'Novels' }).click()
  await add(page, 'The Tall Chair')
  await add(page, 'Section')
  await picker(page).getByRole('combobox').first().click()
  await page.getByRole('option', { name: 'All Category' }).click()
  await add(page, 'The Ferry Almanac')
  await add(page, 'The Night Baker')
  await page.waitForURL(/developstudycourse\/./)

  const section = page.locator('.section-item')
  // The second press of a double one lies on what has taken the place of the pencil.
  await section.getByRole('button', { name: 'Edit' }).dblclick()
  await section.getByLabel('Title').fill('On the water')
  // What was added before may still be on its way.
  const saved = page.waitForResponse(
    (response) => response.request().postData()?.includes('On the water') ?? false,
  )
  await section.getByRole('button', { name: 'Save' }).click()
  await saved
  await page.reload()
  await section.waitFor()
  const titles = await page.locator('.syllabus-item h2').allInnerTexts()
  expect(titles).toEqual(['The Tall Chair', 'On the water', 'The Night Baker'])
})

test('a reader plans a course for the day on his own calendar, and is its teacher', async () => {
  // Where it is another day than in UTC.
  const timezoneId = new Date().getUTCHours() < 11 ? 'Pacific/Pago_Pago' : 'Pacific/Kiritimati'
  const page = await application.open('', { ...window, timezoneId })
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

  const course = await store.evaluate(async ({ dispatch, getters }) => {
    await dispatch('LibraryStore/initState', { managePublicationsState: 'study' })
    const [record] = getters['LibraryStore/getLibraryState'].studyCourses
    const { userRole, classProperties } = await dispatch('StudyClassStore/retrieveClassData', {
      classId: record?.id ?? '',
    })
    return { userRole, classProperties }
  })
  expect(course).toMatchObject({
    userRole: 'Teacher',
    classProperties: { scheduledAt: Date.parse(today), publicationId: 'the-tall-chair' },
  })
})
