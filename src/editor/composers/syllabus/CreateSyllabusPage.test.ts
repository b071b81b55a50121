import { beforeEach, expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { reactive } from 'vue'
import type { Router } from 'vue-router'
import { AssetsManager } from '@/assets/AssetsManager'
import { leaveWithoutAsking } from '@/controls/popups/mayLeavePage'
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
    (_none, index) => new BookRecord({ id: `b${index}`, name: `Book ${index}` }),
  ),
  collection,
]
const network = reactive({ isOnline: true })
const request = vi.spyOn(RestClient, 'restRequest')
const openSystemExceptionToaster = vi.fn()
const createResponse = (data: unknown) => ({ status: 200, statusText: 'OK', data }) as never

let router: Router

const getItemTitles = () =>
  [...document.querySelectorAll('.syllabus-item h2')].map(({ textContent }) => textContent)
const getPickerNames = () =>
  [...document.querySelectorAll('.publication-item-name')].map(({ textContent }) => textContent)
const getSavedVersions = () =>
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
        isOnline: () => network.isOnline,
        getRetryRound: () => Number(network.isOnline),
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
  const paths = { 'developstudycourse-syllabusId': '/syllabus/:syllabusId?' }
  const mounted = await mountForTest(CreateSyllabusPage, { store, paths })
  router = mounted.router
  // In the application, the layout determines the height of the page.
  mounted.element.style.height = '700px'
})

test('each change of a new syllabus is saved, and its id is added to the URL', async () => {
  request.mockResolvedValue(createResponse({}))
  await router.push('/syllabus')
  await expect.poll(() => getPickerNames().length).toBeGreaterThan(5)
  // The picker renders only the visible part of its 5,000 books.
  expect(getPickerNames().length).toBeLessThanOrEqual(60)
  await userEvent.dblClick(page.getByRole('button', { name: 'Add' }).nth(1))
  await userEvent.click(page.getByRole('button', { name: 'Add' }).nth(0))
  await userEvent.fill(page.getByPlaceholder('Filter'), 'Shelf')
  await userEvent.click(page.getByRole('button', { name: 'Open' }))
  await userEvent.click(page.getByRole('button', { name: 'Add' }).nth(1))
  expect(getItemTitles()).toEqual(['Book 0', '', 'Inner'])

  await expect.poll(() => getSavedVersions().length).toBe(3)
  await expect.poll(() => router.currentRoute.value.params.syllabusId).toBe(getSavedVersions()[0]!.id)
  await userEvent.click(page.getByRole('heading', { name: 'Book 0' }))
  await expect.poll(() => document.querySelector('.syllabus-item.active h2')?.textContent).toBe('Book 0')
  await userEvent.click(page.getByRole('button', { name: 'Edit' }).nth(1))
  await userEvent.type(page.getByLabelText('Title'), 'By the sea')
  await userEvent.click(page.getByRole('button', { name: 'Save' }))
  await expect.poll(() => getSavedVersions().length).toBe(4)
  expect(getSavedVersions()[3]).toMatchObject({
    items: [{ name: 'Book 0' }, { title: 'By the sea' }, { name: 'Inner' }],
  })

  // Tab moves the focus from "Edit" to "Delete", to the next item and to its button "Up". Enter moves that item up
  // twice.
  await userEvent.keyboard('{Tab}{Tab}{Tab}{Enter}{Enter}')
  expect(getItemTitles()).toEqual(['Inner', 'Book 0', 'By the sea'])
})

test('a double click on "Edit" opens the name of a syllabus for editing, and one on "Cancel" closes it', async () => {
  await router.push('/syllabus')
  await userEvent.dblClick(page.getByRole('button', { name: 'Edit' }))
  await expect.element(page.getByRole('button', { name: 'Cancel' })).toBeVisible()
  await userEvent.dblClick(page.getByRole('button', { name: 'Cancel' }))
  await expect.element(page.getByRole('button', { name: 'Edit' })).toBeVisible()
})

test('the name of a syllabus counts as unsaved text while an editor changes it', async () => {
  await router.push('/syllabus')
  await userEvent.click(page.getByRole('button', { name: 'Edit' }))
  expect(wouldReloadLoseText()).toBe(false)
  await userEvent.fill(page.getByLabelText('Name'), 'Tides')
  expect(wouldReloadLoseText()).toBe(true)
})

test('a new syllabus counts as unsaved text until saving succeeds', async () => {
  request.mockRejectedValue(new Error('offline'))
  await router.push('/syllabus')
  await userEvent.click(page.getByRole('button', { name: 'Add' }).nth(1))
  await expect.poll(() => openSystemExceptionToaster.mock.calls.length).toBe(1)
  expect(wouldReloadLoseText()).toBe(true)
  request.mockResolvedValue(createResponse({}))
  OnlineStatusMonitor.setOnline()
  await expect.poll(wouldReloadLoseText).toBe(false)
  await expect.poll(() => router.currentRoute.value.params.syllabusId).toBe(getSavedVersions()[0]!.id)
})

test('a new syllabus that is saved while the user leaves does not stop the navigation', async () => {
  const saving = PromiseUtils.createDeferred<never>()
  request.mockReturnValue(saving.promise)
  await router.push('/syllabus')
  await userEvent.click(page.getByRole('button', { name: 'Add' }).nth(1))
  const nextPage = PromiseUtils.createDeferred()
  router.beforeResolve(() => nextPage.promise)
  const leaving = leaveWithoutAsking(() => router.push({ name: RouteNames.HELP_CENTER }))
  saving.resolve(createResponse({}))
  await expect.poll(wouldReloadLoseText).toBe(false)
  nextPage.resolve()
  await leaving
  expect(router.currentRoute.value.name).toBe(RouteNames.HELP_CENTER)
})

test('a syllabus whose loading has failed is loaded when the device is online again', async () => {
  request.mockRejectedValueOnce(new Error('offline'))
  network.isOnline = false
  await router.push('/syllabus/s')
  await expect.poll(() => getPickerNames().length).toBeGreaterThan(5)
  expect(openSystemExceptionToaster).toHaveBeenCalledOnce()
  expect(document.querySelector('.syllabus-meta')).toBeNull()
  const syllabus = { id: 's', type: 'StudyCourse', name: 'Tides', description: '', items: [] }
  request.mockResolvedValueOnce(createResponse(syllabus))
  network.isOnline = true
  await expect.element(page.getByRole('heading', { name: 'Tides' })).toBeVisible()
})

test('a syllabus that loads after another one was opened is not shown', async () => {
  const createSyllabus = (id: string, name: string) =>
    createResponse({ id, type: 'StudyCourse', name, description: '', items: [] })
  const slowResponse = PromiseUtils.createDeferred<never>()
  request.mockReturnValueOnce(slowResponse.promise).mockResolvedValueOnce(createSyllabus('t', 'Tides'))
  await router.push('/syllabus/s')
  await router.push('/syllabus/t')
  await expect.element(page.getByRole('heading', { name: 'Tides' })).toBeVisible()
  slowResponse.resolve(createSyllabus('s', 'Sand'))
  await PromiseUtils.wait(0)
  expect(document.querySelector('.syllabus-meta h1')?.textContent).toBe('Tides')
})
