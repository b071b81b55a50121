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
const answer = (ok: boolean): ServiceResponse => ({ ok, status: 200, statusText: 'OK', data: {} })
const books = Array.from(
  { length: 5000 },
  (_none, place) => new BookRecord({ id: `b${place}`, name: `Book ${place}`, readingTime: 20_520_000 }),
)
const openErrorToaster = vi.fn()
const onPopupEvent = vi.fn()

const button = (name: string) => page.getByRole('button', { name, exact: true })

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
  await userEvent.click(button('Create New Course'))
})

test('a course is planned in three steps; one that cannot be stored is sent again as it was', async () => {
  const title = page.getByLabelText('Course Title')
  await expect.element(title).toHaveValue('Ann Study of')
  await userEvent.clear(title)
  await expect.element(button('Next')).toHaveAttribute('aria-disabled', 'true')
  await expect.element(page.getByText('Course name required.')).toBeVisible()
  await userEvent.type(title, ' ')
  await userEvent.type(page.getByLabelText('Course description'), 'By the sea')
  await userEvent.click(button('Next'))

  const rows = () => document.querySelectorAll('.publication-item-wrapper')
  await expect.poll(() => rows().length).toBeGreaterThan(3)
  expect(rows().length).toBeLessThanOrEqual(60)
  const list = document.querySelector('.v-virtual-scroll')!
  list.scrollTop = list.scrollHeight
  await userEvent.click(page.getByText('Book 4999'))
  await userEvent.click(button('Next'))

  await expect.element(page.getByText('about 12 days')).toBeVisible()
  await expect.element(page.getByLabelText('Last Day to Enroll:')).not.toBeInTheDocument()
  await userEvent.click(button('Saturday'))
  await userEvent.click(button('Sunday'))
  request.mockResolvedValueOnce(answer(false)).mockResolvedValueOnce(answer(true))
  await userEvent.click(button('Create'))
  await expect.poll(() => openErrorToaster.mock.calls.length).toBe(1)
  expect(onPopupEvent).not.toHaveBeenCalled()
  await userEvent.click(button('Create'))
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
