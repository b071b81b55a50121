import { beforeEach, expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { createStoreForTest } from '@/core/createStoreForTest'
import type { ServiceResponse } from '@/data/ServiceResponse'
import { RequestService } from '@/data/RequestService'
import { mountForTest } from '@/layouts/mountForTest'
import { MediaDetectorStore } from '@/layouts/MediaDetectorStore'
import { BookRecord } from '@/library/records/BookRecord'
import CreateStudyCourse from '@/materials/courses/wizard/CreateStudyCourse.vue'

const request = vi.spyOn(RequestService, 'request')
const createResponse = (ok: boolean): ServiceResponse => ({ ok, status: 200, statusText: 'OK', data: {} })
const books = Array.from(
  { length: 5000 },
  (_none, index) => new BookRecord({ id: `b${index}`, name: `Book ${index}`, readingTime: 20_520_000 }),
)
const openErrorToaster = vi.fn()
const onPopupEvent = vi.fn()

const findButton = (name: string) => page.getByRole('button', { name, exact: true })

beforeEach(async () => {
  vi.clearAllMocks()
  await page.viewport(1000, 800)
  const store = createStoreForTest({
    MediaDetectorStore,
    ContextStore: { getters: { currentLanguageGetter: () => 'en', isOnline: () => true } },
    UserStore: { getters: { getUser: () => ({ name: 'Ann' }) as never } },
    ManagePopupStore: { actions: { openErrorToaster } },
    LibraryStore: {
      getters: {
        getPublicationById: () => (id) => books.find((book) => book.id === id) ?? null,
        searchPublications: () => (searcher) => books.filter(({ name }) => name?.includes(searcher.term)),
      },
      actions: { initState: async () => null },
    },
  })
  await mountForTest(CreateStudyCourse, { store, props: { onPopupEvent } })
  await userEvent.click(findButton('Create New Course'))
})

test('a study class is created in three steps, and can be sent again after a failure', async () => {
  const title = page.getByLabelText('Course Title')
  await expect.element(title).toHaveValue('Ann Study of')
  await userEvent.clear(title)
  await expect.element(findButton('Next')).toHaveAttribute('aria-disabled', 'true')
  await expect.element(page.getByText('Course name required.')).toBeVisible()
  await userEvent.type(title, ' ')
  await userEvent.type(page.getByLabelText('Course description'), 'By the sea')
  await userEvent.click(findButton('Next'))

  const listRows = () => document.querySelectorAll('.publication-item-wrapper')
  // Only the visible books are rendered.
  await expect.poll(() => listRows().length).toBeGreaterThan(3)
  expect(listRows().length).toBeLessThanOrEqual(60)
  const list = document.querySelector('.v-virtual-scroll')!
  list.scrollTop = list.scrollHeight
  await userEvent.click(page.getByText('Book 4999'))
  await userEvent.click(findButton('Next'))

  await expect.element(page.getByText('about 12 days')).toBeVisible()
  await expect.element(page.getByLabelText('Last Day to Enroll:')).not.toBeInTheDocument()
  await userEvent.click(findButton('Saturday'))
  await userEvent.click(findButton('Sunday'))
  request.mockResolvedValueOnce(createResponse(false)).mockResolvedValueOnce(createResponse(true))
  await userEvent.click(findButton('Create'))
  await expect.poll(() => openErrorToaster.mock.calls.length).toBe(1)
  expect(onPopupEvent).not.toHaveBeenCalled()
  await userEvent.click(findButton('Create'))
  await expect.poll(() => onPopupEvent.mock.calls.length).toBe(1)
  const [first, second] = request.mock.calls.map(([, , , data]) => data)
  expect(second).toEqual(first)
  expect(first).toMatchObject({
    studyClass: {
      name: ' ',
      description: 'By the sea',
      classType: 'Independent Study',
      publicationId: 'b4999',
      publicationType: 'Book',
      studyWeekDays: ['Monday', 'Tuesday', 'Wednesday', 'Thursday', 'Friday'],
      expectedDailyWork: 1_800_000,
    },
  })
})
