import { beforeEach, expect, test, vi } from 'vitest'
import { createStoreForTest } from '@/core/createStoreForTest'
import type { RootStore } from '@/core/readerStore'
import { LibrarySetViewStore } from '@/editor/composers/librarySet/LibrarySetViewStore'
import { BookRecord } from '@/library/records/BookRecord'
import { LibrarySetRecord } from '@/library/records/study/LibrarySetRecord'

const books = ['a', 'b', 'c', 'd', 'e', 'f'].map(
  (id) => new BookRecord({ id, wordsCount: 10, readingTime: id === 'a' ? undefined : 1000 }),
)
const librarySet = new LibrarySetRecord({
  id: 's',
  name: 'Evenings',
  publicationIds: ['a', 'gone', 'b', 'c'],
})
const persistLibrarySet = vi.fn()
const reinitState = vi.fn()

let store: RootStore

const getView = () => store.getters['LibrarySetViewStore/getLibrarySetView']
/** Returns the ids of the books as one word, for example "abc". */
const getBookIds = () =>
  getView()
    .publications.map(({ id }) => id)
    .join('')
const getSelectedId = () => getView().publications[getView().indexSelectedItem]?.id
const openLibrarySet = (setId: string) => store.dispatch('LibrarySetViewStore/initLibrarySet', { setId })
const addBook = (id: string) =>
  store.dispatch('LibrarySetViewStore/addPublicationId', {
    publication: books.find((book) => book.id === id)!,
  })

beforeEach(async () => {
  vi.clearAllMocks()
  store = createStoreForTest({
    LibrarySetViewStore,
    LibraryStore: {
      getters: {
        getPublicationById: () => (id) =>
          [librarySet, ...books].find((publication) => publication.id === id) ?? null,
      },
      actions: { persistLibrarySet, reinitState },
    },
  })
  await openLibrarySet('s')
})

test('the selected book of a library set stays selected when the list changes, and new books are inserted after it', async () => {
  expect(getView()).toMatchObject({ name: 'Evenings', description: '', readingTime: 2000, wordsCount: 30 })
  await store.dispatch('LibrarySetViewStore/changeSelectedIndex', { id: 'b' })
  await addBook('d')
  await addBook('a')
  expect([getBookIds(), getSelectedId()]).toEqual(['abdc', 'd'])
  await store.dispatch('LibrarySetViewStore/movePublicationUp', { id: 'd' })
  await store.dispatch('LibrarySetViewStore/movePublicationUp', { id: 'd' })
  await store.dispatch('LibrarySetViewStore/movePublicationUp', { id: 'd' })
  await store.dispatch('LibrarySetViewStore/movePublicationDown', { id: 'c' })
  expect([getBookIds(), getSelectedId()]).toEqual(['dabc', 'd'])
  await store.dispatch('LibrarySetViewStore/removePublication', { id: 'd' })
  expect(getSelectedId()).toBeUndefined()
  await addBook('e')
  expect([getBookIds(), getSelectedId(), getView().readingTime]).toEqual(['eabc', 'e', 3000])
})

test('only the open library set is saved, including those of its books that the catalogue does not contain', async () => {
  await store.dispatch('LibrarySetViewStore/saveChanges', { setId: 'other' })
  expect(persistLibrarySet).not.toHaveBeenCalled()
  await store.dispatch('LibrarySetViewStore/saveChanges', { setId: 's' })
  const publications = ['a', 'b', 'c', 'gone'].map((id) => expect.objectContaining({ id }))
  expect(persistLibrarySet.mock.lastCall?.[1]).toEqual({ librarySetView: { ...getView(), publications } })
})

test('canceling the changes restores the library set as it is in the catalogue', async () => {
  await addBook('f')
  await store.dispatch('LibrarySetViewStore/cancelChanges', { setId: 's' })
  expect(getBookIds()).toBe('abc')
})

test('a library set that does not exist is neither opened nor saved', async () => {
  await openLibrarySet('missing')
  expect(getView()).toMatchObject({ id: '', publications: [] })
  await store.dispatch('LibrarySetViewStore/saveChanges', { setId: '' })
  expect(persistLibrarySet).not.toHaveBeenCalled()
})

test('library sets are loaded from the server, because another administrator may have changed them', async () => {
  await store.dispatch('LibrarySetViewStore/loadLibrarySet')
  expect(reinitState.mock.lastCall?.[1]).toMatchObject({ forceRemote: true })
})
