/*
 * Runs the edit actions of the library store against a simulated server and checks both the
 * request and the catalogue in memory. Before each test a new store is filled through its normal
 * loading action, with the loading service replaced. A test then queues the server's answers,
 * dispatches actions and reads the publications back by id. Answers are used up in order, so each
 * has to be queued before the action that needs it.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { createStoreForTest } from '@/core/createStoreForTest'
import type { RootStore } from '@/core/store'
import type { HttpResponse } from '@/data/fetchResponse'
import { RestClient } from '@/data/RestClient'
import { LibraryStore } from '@/library/LibraryStore'
import { LibraryStoreService } from '@/library/loading/LibraryStoreService'
import type { RawPublication } from '@/library/records/PublicationFields'

const restRequest = vi.spyOn(RestClient, 'restRequest')
const openErrorToaster = vi.fn()
const answer = (data: unknown): void => {
  restRequest.mockResolvedValueOnce({ data } as HttpResponse<never>)
}

/**
 * The given fields come last in the object, so they override these defaults.
 */
const book = (id: string, fields: RawPublication = {}): RawPublication => ({
  id,
  type: 'Book',
  language: 'en',
  category: 'Novels',
  readingTime: 100,
  accessStatus: 'Available',
  ...fields,
})
const set = (id: string, fields: RawPublication = {}): RawPublication => ({
  id,
  type: 'LibrarySet',
  name: id,
  publicationIds: ['b1'],
  isOriginal: true,
  ...fields,
})
/**
 * Uses `_id`, as entries from the server do; the record then has it as `id`.
 */
const guide = (id: string): RawPublication => ({ _id: id, type: 'StudyGuide', language: 'en', name: id })

/**
 * The items of the collection differ in language and status, so that a test can tell which of them
 * an action includes and which language it sends for each.
 */
const catalogue = [
  book('b1'),
  book('c', {
    type: 'Collection',
    items: [
      book('i1', { language: 'de' }),
      book('i2', { accessStatus: 'NotAvailable' }),
      book('i3', { accessStatus: 'NotInCollection' }),
    ],
  }),
]

let store: RootStore
const find = (id: string) => store.getters['LibraryStore/getPublicationById'](id)
/**
 * The fourth argument of the latest request is its body. Read it before another request is made.
 */
const getSent = () => restRequest.mock.lastCall?.[3]

async function fill(publications: RawPublication[]): Promise<void> {
  // Replaces one load only, so each call of `fill` has to trigger exactly one.
  vi.spyOn(LibraryStoreService, 'loadStoreData').mockResolvedValueOnce([
    { source: 'remote', publicationsData: { common: publications } },
  ])
  await store.dispatch('LibraryStore/initStateByPublicationTypes', {
    publicationsTypes: ['Book', 'LibrarySet', 'StudyGuide'],
  })
}

beforeEach(async () => {
  // Discards calls and unused answers of the previous test, which would otherwise be served to the
  // wrong request.
  restRequest.mockReset()
  openErrorToaster.mockReset()
  store = createStoreForTest({
    LibraryStore,
    ContextStore: { getters: { isSuggestionsEnabled: () => false } },
    ManagePopupStore: { actions: { openErrorToaster } },
    UserStore: { getters: { isLoggedIn: () => true, isLoggingOut: () => false } },
  })
  // `set` already has a copy, so the tests can show that a new copy takes the place of the old
  // `copyId`.
  await fill([...catalogue, set('set', { copyId: 'copy' }), set('copy', { isOriginal: false }), guide('g')])
})

// Disabling a collection includes its items, except `i3`, which is "NotInCollection". Each entry
// keeps its own language, so `i1` is sent with "de". Disabling an item leaves the collection
// alone, while enabling `i1` sends the collection as well and enabling `i2` does not.
test.each([
  { id: 'b1', status: 'Hidden', sent: ['b1 Hidden en'] },
  {
    id: 'c',
    status: 'NotAvailable',
    sent: ['c', 'i1', 'i2'].map((id) => `${id} NotAvailable ${id === 'i1' ? 'de' : 'en'}`),
  },
  { id: 'i1', status: 'NotAvailable', sent: ['i1 NotAvailable de'] },
  { id: 'i1', status: 'Available', sent: ['i1 Available de', 'c Available en'] },
  { id: 'i2', status: 'Available', sent: ['i2 Available en'] },
] as const)('$status for $id takes its family along', async ({ id, status, sent }) => {
  answer({})
  const publication = find(id)!
  await store.dispatch('LibraryStore/persistPublicationAccessStatus', { publication, status })
  const items = getSent() as { id: string; status: string; language: string }[]
  expect(items.map((item) => `${item.id} ${item.status} ${item.language}`)).toEqual(sent)
  // Every publication that was sent must also have the new status in memory, not just the one that
  // was passed in.
  expect(items.map((item) => find(item.id)?.accessStatus)).toEqual(items.map(() => status))
})

test('nothing changes in memory when the server refuses', async () => {
  // A `message` in the data marks a refusal. This answer is permanent, because many requests
  // follow.
  restRequest.mockResolvedValue({
    data: { message: 'Only administrators can do this.' },
  } as HttpResponse<never>)
  // Kept as text, because a comparison of the objects themselves would miss a change made in
  // place.
  const before = JSON.stringify(['b1', 'set', 'copy', 'g'].map(find))
  const { dispatch } = store
  const publication = find('b1')!
  await dispatch('LibraryStore/persistPublicationAccessStatus', { publication, status: 'Hidden' })
  // A refused access status is reported to the user and the action still resolves. The actions
  // below reject instead.
  expect(openErrorToaster).toHaveBeenCalledOnce()
  const librarySetView = { id: 'set', name: 'New', description: '', readingTime: 0, publications: [] }
  // Functions rather than promises, so that each action starts after the previous one has been
  // rejected.
  const attempts = [
    () => dispatch('LibraryStore/createSet'),
    () => dispatch('LibraryStore/createCopy', { originalSetId: 'set' }),
    () => dispatch('LibraryStore/persistLibrarySet', { librarySetView }),
    () => dispatch('LibraryStore/pushChanges', { publicationId: 'set' }),
    () => dispatch('LibraryStore/createStudyGuide', { publicationId: 'b1' }),
    () => dispatch('LibraryStore/createStudyGuideCopy', { studyGuideId: 'g' }),
    () => dispatch('LibraryStore/persistMaterialStatus', { publicationId: 'g', status: 1 }),
    () => dispatch('LibraryStore/persistDefaultStudyGuide', { publicationId: 'b1', studyGuideId: 'g' }),
    () => dispatch('LibraryStore/erasePublication', { publicationId: 'b1' }),
  ]
  for (const attempt of attempts) await expect(attempt()).rejects.toThrow('refused')
  expect(JSON.stringify(['b1', 'set', 'copy', 'g'].map(find))).toBe(before)
})

test('a copied set gives its changes to the original and goes', async () => {
  answer(set('copy2', { isOriginal: false, originalId: 'set' }))
  expect(await store.dispatch('LibraryStore/createCopy', { originalSetId: 'set' })).toBe('copy2')
  expect(find('set')?.copyId).toBe('copy2')

  // The answer contains just the id, so the name, the books and the reading time checked below
  // come from the submitted view.
  answer({ id: 'copy2' })
  const librarySetView = {
    ...{ id: 'copy2', name: 'Evenings', description: 'Short', readingTime: 200 },
    publications: [{ id: 'b1' }, { id: 'i1' }],
  }
  await store.dispatch('LibraryStore/persistLibrarySet', { librarySetView })
  expect(find('copy2')).toMatchObject({ name: 'Evenings', publicationIds: ['b1', 'i1'], readingTime: 200 })

  answer(set('set', { name: 'Evenings', publicationIds: ['b1', 'i1'] }))
  // Takes the id of the original; the id of the copy is found through its `copyId`.
  await store.dispatch('LibraryStore/pushChanges', { publicationId: 'set' })
  expect(getSent()).toEqual({ originalId: 'set', copyId: 'copy2' })
  // The answer has no reading time, yet the result is 200, which matches `b1` and `i1` with 100
  // each.
  expect(find('set')).toMatchObject({ name: 'Evenings', readingTime: 200 })
  expect(find('copy2')).toBeNull()
})

test('a copied study guide gives its changes to the original and goes', async () => {
  answer(guide('g2'))
  expect(await store.dispatch('LibraryStore/createStudyGuideCopy', { studyGuideId: 'g' })).toBe('g2')
  // The original points to its copy through `studyGuideCopyId`, where library sets use `copyId`.
  expect([find('g')?.studyGuideCopyId, find('g2')?.name]).toEqual(['g2', 'g2'])
  answer({ ...guide('g'), name: 'Better' })
  await store.dispatch('LibraryStore/pushChanges', { publicationId: 'g' })
  expect([find('g')?.name, find('g2')]).toEqual(['Better', null])
})

test('a refresh that began before an edit neither loses what was added nor brings back what was erased', async () => {
  // Holds the load open until the test calls `finish`, so that all edits fall between its start
  // and its result.
  let finish = (): void => undefined
  vi.spyOn(LibraryStoreService, 'loadStoreData').mockImplementationOnce(
    () =>
      new Promise((resolve) => {
        // The outdated result: it still has `b1` and `copy`, which are erased meanwhile, and lacks
        // `added`.
        const common = [...catalogue, set('set', { name: 'Old' }), set('copy'), book('new')]
        finish = () => resolve([{ source: 'remote', publicationsData: { common } }])
      }),
  )
  const refresh = store.dispatch('LibraryStore/initStateByPublicationTypes', {
    publicationsTypes: ['Book', 'LibrarySet'],
  })
  answer(set('added'))
  await store.dispatch('LibraryStore/createSet')
  answer({})
  await store.dispatch('LibraryStore/erasePublication', { publicationId: 'b1' })
  answer({})
  await store.dispatch('LibraryStore/erasePublication', { publicationId: 'copy' })
  // An edit after the addition must not hide that the set is new. The loaded data lacks it, so it
  // can survive only from memory, with its new name.
  store.commit('LibraryStore/updatePublication', { pubId: 'added', attrs: { name: 'Changed' } })
  finish()
  await refresh
  expect(find('added')?.name).toBe('Changed')
  // `new` proves that the refresh was applied and not simply discarded.
  expect(['new', 'b1', 'copy'].map((id) => find(id)?.id)).toEqual(['new', undefined, undefined])
})
