import { beforeEach, expect, test, vi } from 'vitest'
import { createStoreForTest } from '@/core/createStoreForTest'
import type { RootStore } from '@/core/readerStore'
import { LibrarySetViewStore } from '@/editor/composers/librarySet/LibrarySetViewStore'
import { BookRecord } from '@/library/records/BookRecord'
import { LibrarySetRecord } from '@/library/records/study/LibrarySetRecord'

const books = ['a', 'b', 'c', 'd', 'e', 'f'].map(
  (id) => new BookRecord({ id, wordsCount: 10, readingTime: id === 'a' ? undefined : 1000 }),
)
const set = new LibrarySetRecord({ id: 's', name: 'Evenings', publicationIds: ['a', 'gone', 'b', 'c'] })
const persistLibrarySet = vi.fn()

let store: RootStore

const view = () => store.getters['LibrarySetViewStore/getLibrarySetView']
const ids = () =>
  view()
    .publications.map(({ id }) => id)
    .join('')
const selected = () => view().publications[view().indexSelectedItem]?.id
const open = (setId: string) => store.dispatch('LibrarySetViewStore/initLibrarySet', { setId })
const add = (id: string) =>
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
          [set, ...books].find((publication) => publication.id === id) ?? null,
      },
      actions: { persistLibrarySet },
    },
  })
  await open('s')
})

test('a new book goes behind the selected one, and the selection stays with its book', async () => {
  expect(view()).toMatchObject({ name: 'Evenings', description: '', readingTime: 2000, wordsCount: 30 })
  await store.dispatch('LibrarySetViewStore/changeSelectedIndex', { id: 'b' })
  await add('d')
  await add('a')
  expect([ids(), selected()]).toEqual(['abdc', 'd'])
  await store.dispatch('LibrarySetViewStore/movePublicationUp', { id: 'd' })
  await store.dispatch('LibrarySetViewStore/movePublicationUp', { id: 'd' })
  await store.dispatch('LibrarySetViewStore/movePublicationUp', { id: 'd' })
  await store.dispatch('LibrarySetViewStore/movePublicationDown', { id: 'c' })
  expect([ids(), selected()]).toEqual(['dabc', 'd'])
  await store.dispatch('LibrarySetViewStore/removePublication', { id: 'd' })
  expect(selected()).toBeUndefined()
  await add('e')
  expect([ids(), selected(), view().readingTime]).toEqual(['eabc', 'e', 3000])
})

test('only the set that is open is saved, and an unknown one opens nothing', async () => {
  await store.dispatch('LibrarySetViewStore/saveChanges', { setId: 'other' })
  expect(persistLibrarySet).not.toHaveBeenCalled()
  await store.dispatch('LibrarySetViewStore/saveChanges', { setId: 's' })
  expect(persistLibrarySet.mock.lastCall?.[1]).toEqual({ librarySetView: view() })
  await add('f')
  await store.dispatch('LibrarySetViewStore/cancelChanges', { setId: 's' })
  expect(ids()).toBe('abc')
  await open('nothing')
  expect(view()).toMatchObject({ id: '', publications: [] })
  await store.dispatch('LibrarySetViewStore/saveChanges', { setId: '' })
  expect(persistLibrarySet).toHaveBeenCalledOnce()
})
