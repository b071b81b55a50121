import { beforeEach, expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { reactive } from 'vue'
import type { Router } from 'vue-router'
import { AssetsManager } from '@/assets/AssetsManager'
import { allowLeaving, resetLeavingAllowed } from '@/controls/popups/mayLeavePage'
import { wouldReloadLoseText } from '@/controls/popups/unsavedText'
import { RouteNames } from '@/core/constants/navigation/RouteNames'
import { createStoreForTest } from '@/core/createStoreForTest'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'
import { RestClient } from '@/data/RestClient'
import CreateSyllabusPage from '@/editor/composers/syllabus/CreateSyllabusPage.vue'
import type { StoredSyllabus } from '@/editor/syllabus/StoredSyllabus'
import { mountForTest } from '@/layouts/mountForTest'
import { BookRecord } from '@/library/records/BookRecord'
import { CollectionRecord } from '@/library/records/CollectionRecord'
import { OnlineStatusMonitor } from '@/platform/OnlineStatusMonitor'

vi.mock('@/layouts/page/usePageHead', () => ({ usePageHead: () => undefined }))

const collection = new CollectionRecord({ id: 'c', name: 'Shelf', items: [{ id: 'i', name: 'Inner' }] })
const books = [
  ...Array.from(
    { length: 5000 },
    (_none, place) => new BookRecord({ id: `b${place}`, name: `Book ${place}` }),
  ),
  collection,
]
const world = reactive({ isOnline: true })
const request = vi.spyOn(RestClient, 'restRequest')
const openSystemExceptionToaster = vi.fn()
const answer = (data: unknown) => ({ status: 200, statusText: 'OK', data }) as never

let router: Router

const titles = () => [...document.querySelectorAll('.syllabus-item h2')].map(({ textContent }) => textContent)
const names = () =>
  [...document.querySelectorAll('.publication-item-name')].map(({ textContent }) => textContent)
const saved = () =>
  request.mock.calls.flatMap(([, , action, data]) =>
    action === 'persist' ? (data as { studyCourse: StoredSyllabus }).studyCourse : [],
  )

beforeEach(async () => {
  vi.clearAllMocks()
  vi.spyOn(AssetsManager, 'buildBookCoverPath').mockResolvedValue('')
  await page.viewport(1200, 800)
  const store = createStoreForTest({
    ContextStore: {
      getters: {
        isOnline: () => world.isOnline,
        currentLanguageGetter: () => 'en',
        getSystemLanguage: () => 'en',
        getLibraryLanguages: () => ['en'],
      },
    },
    UserStore: { getters: { getUser: () => ({ name: 'Rufus' }) as never, getUserId: () => 'u' } },
    ManagePopupStore: {
      getters: { isPopupOpened: () => () => false },
      actions: { openSystemExceptionToaster },
    },
    LibraryStore: {
      getters: {
        getCategories: () => () => ['Novels'],
        getPublicationById: () => (id) =>
          [...books, ...collection.items].find((book) => book.id === id) ?? null,
        searchPublications: () => (searcher) => books.filter(({ name }) => name?.includes(searcher.term)),
      },
      actions: { initState: async () => null, actualizeSyllabus: async () => undefined },
    },
  })
  const paths = { 'developstudycourse-syllabusId': '/course/:syllabusId?' }
  const mounted = await mountForTest(CreateSyllabusPage, { store, paths })
  router = mounted.router
  router.afterEach(resetLeavingAllowed)
  // The page is as high as the layout leaves it.
  mounted.element.style.height = '700px'
})

test('each change of a new course is stored, and its address leads back to it', async () => {
  request.mockResolvedValue(answer({}))
  await router.push('/course')
  await expect.poll(() => names().length).toBeGreaterThan(5)
  expect(names().length).toBeLessThanOrEqual(60)
  await userEvent.dblClick(page.getByRole('button', { name: 'Add' }).nth(1))
  await userEvent.click(page.getByRole('button', { name: 'Add' }).nth(0))
  await userEvent.fill(page.getByPlaceholder('Filter'), 'Shelf')
  await userEvent.click(page.getByRole('button', { name: 'Open' }))
  await userEvent.click(page.getByRole('button', { name: 'Add' }).nth(1))
  expect(titles()).toEqual(['Book 0', '', 'Inner'])

  await expect.poll(() => saved().length).toBe(3)
  await expect.poll(() => router.currentRoute.value.params.syllabusId).toBe(saved()[0]!.id)
  await userEvent.click(page.getByRole('heading', { name: 'Book 0' }))
  await expect.poll(() => document.querySelector('.syllabus-item.active h2')?.textContent).toBe('Book 0')
  await userEvent.click(page.getByRole('button', { name: 'Edit' }).nth(1))
  await userEvent.type(page.getByLabelText('Title'), 'By the sea')
  await userEvent.click(page.getByRole('button', { name: 'Save' }))
  await expect.poll(() => saved().length).toBe(4)
  expect(saved()[3]).toMatchObject({
    items: [{ name: 'Book 0' }, { title: 'By the sea' }, { name: 'Inner' }],
  })

  // From "Edit", which has the focus back: the next item's texts, and its first button.
  await userEvent.keyboard('{Tab}{Tab}{Tab}{Enter}{Enter}')
  expect(titles()).toEqual(['Inner', 'Book 0', 'By the sea'])
})

test('a new course is not left unasked before it is stored, and then its address leads to it', async () => {
  request.mockRejectedValue(new Error('offline'))
  await router.push('/course')
  await userEvent.click(page.getByRole('button', { name: 'Add' }).nth(1))
  await expect.poll(() => openSystemExceptionToaster.mock.calls.length).toBe(1)
  expect(wouldReloadLoseText()).toBe(true)
  request.mockResolvedValue(answer({}))
  OnlineStatusMonitor.setOnline()
  await expect.poll(wouldReloadLoseText).toBe(false)
  await expect.poll(() => router.currentRoute.value.params.syllabusId).toBe(saved()[0]!.id)
})

test('whoever has agreed to leave a new course comes to the next page, also when it is stored on the way', async () => {
  const saving = PromiseUtils.createDeferred<never>()
  request.mockReturnValue(saving.promise)
  await router.push('/course')
  await userEvent.click(page.getByRole('button', { name: 'Add' }).nth(1))
  const nextPage = PromiseUtils.createDeferred()
  router.beforeResolve(() => nextPage.promise)
  allowLeaving()
  const leaving = router.push({ name: RouteNames.HELP_CENTER })
  saving.resolve(answer({}))
  await expect.poll(wouldReloadLoseText).toBe(false)
  nextPage.resolve()
  await leaving
  expect(router.currentRoute.value.name).toBe(RouteNames.HELP_CENTER)
})

test('a course that cannot be read is read again when the network is back', async () => {
  request.mockRejectedValueOnce(new Error('offline'))
  world.isOnline = false
  await router.push('/course/s')
  await expect.poll(() => names().length).toBeGreaterThan(5)
  expect(openSystemExceptionToaster).toHaveBeenCalledOnce()
  expect(document.querySelector('.syllabus-meta')).toBeNull()
  const course = { id: 's', type: 'StudyCourse', name: 'Tides', description: '', items: [] }
  request.mockResolvedValueOnce(answer(course))
  world.isOnline = true
  await expect.element(page.getByRole('heading', { name: 'Tides' })).toBeVisible()
})
