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
const mockResponse = (data: unknown): void => {
  restRequest.mockResolvedValueOnce({ data } as HttpResponse<never>)
}

const book = (id: string, fields: RawPublication = {}): RawPublication => ({
  id,
  type: 'Book',
  language: 'en',
  category: 'Novels',
  readingTime: 100,
  accessStatus: 'Available',
  ...fields,
})
const librarySet = (id: string, fields: RawPublication = {}): RawPublication => ({
  id,
  type: 'LibrarySet',
  name: id,
  publicationIds: ['b1'],
  isOriginal: true,
  ...fields,
})
const studyGuide = (id: string): RawPublication => ({ _id: id, type: 'StudyGuide', language: 'en', name: id })

const catalogue = [
  book('b1'),
  book('collection', {
    type: 'Collection',
    items: [
      book('germanItem', { language: 'de' }),
      book('unavailableItem', { accessStatus: 'NotAvailable' }),
      book('excludedItem', { accessStatus: 'NotInCollection' }),
    ],
  }),
]

let store: RootStore
const findPublication = (id: string) => store.getters['LibraryStore/getPublicationById'](id)
const getSentData = () => restRequest.mock.lastCall?.[3]

async function loadCatalogue(publications: RawPublication[]): Promise<void> {
  vi.spyOn(LibraryStoreService, 'loadStoreData').mockResolvedValueOnce([
    { source: 'remote', publicationsData: { common: publications } },
  ])
  await store.dispatch('LibraryStore/initStateByPublicationTypes', {
    publicationsTypes: ['Book', 'LibrarySet', 'StudyGuide'],
  })
}

beforeEach(async () => {
  restRequest.mockReset()
  openErrorToaster.mockReset()
  store = createStoreForTest({
    LibraryStore,
    ContextStore: { getters: { isSuggestionsEnabled: () => false } },
    ManagePopupStore: { actions: { openErrorToaster } },
    UserStore: { getters: { isLoggedIn: () => true, isLoggingOut: () => false } },
  })
  await loadCatalogue([
    ...catalogue,
    librarySet('set', { copyId: 'copy' }),
    librarySet('copy', { isOriginal: false }),
    studyGuide('g'),
  ])
})

test.each([
  { id: 'b1', status: 'Hidden', sent: ['b1 Hidden en'] },
  {
    id: 'collection',
    status: 'NotAvailable',
    sent: ['collection NotAvailable en', 'germanItem NotAvailable de', 'unavailableItem NotAvailable en'],
  },
  { id: 'germanItem', status: 'NotAvailable', sent: ['germanItem NotAvailable de'] },
  { id: 'germanItem', status: 'Available', sent: ['germanItem Available de', 'collection Available en'] },
  { id: 'unavailableItem', status: 'Available', sent: ['unavailableItem Available en'] },
] as const)(
  'setting the access status of $id to $status saves and shows these changes: $sent',
  async ({ id, status, sent }) => {
    mockResponse({})
    const publication = findPublication(id)!
    await store.dispatch('LibraryStore/persistPublicationAccessStatus', { publication, status })
    const items = getSentData() as { id: string; status: string; language: string }[]
    expect(items.map((item) => `${item.id} ${item.status} ${item.language}`)).toEqual(sent)
    expect(items.map((item) => findPublication(item.id)?.accessStatus)).toEqual(items.map(() => status))
  },
)

test('the catalogue does not change if the server refuses an edit', async () => {
  restRequest.mockResolvedValue({
    data: { message: 'Only administrators can do this.' },
  } as HttpResponse<never>)
  const before = JSON.stringify(['b1', 'set', 'copy', 'g'].map(findPublication))
  const { dispatch } = store
  const publication = findPublication('b1')!
  await dispatch('LibraryStore/persistPublicationAccessStatus', { publication, status: 'Hidden' })
  expect(openErrorToaster).toHaveBeenCalledOnce()
  const librarySetView = { id: 'set', name: 'New', description: '', readingTime: 0, publications: [] }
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
  expect(JSON.stringify(['b1', 'set', 'copy', 'g'].map(findPublication))).toBe(before)
})

test('the changes in the copy of a library set are transferred to the original, and the copy is removed', async () => {
  mockResponse(librarySet('copy2', { isOriginal: false, originalId: 'set' }))
  expect(await store.dispatch('LibraryStore/createCopy', { originalSetId: 'set' })).toBe('copy2')
  expect(findPublication('set')?.copyId).toBe('copy2')

  mockResponse({ id: 'copy2' })
  const librarySetView = {
    id: 'copy2',
    name: 'Evenings',
    description: 'Short',
    readingTime: 200,
    publications: [{ id: 'b1' }, { id: 'germanItem' }],
  }
  await store.dispatch('LibraryStore/persistLibrarySet', { librarySetView })
  expect(findPublication('copy2')).toMatchObject({
    name: 'Evenings',
    publicationIds: ['b1', 'germanItem'],
    readingTime: 200,
  })

  mockResponse(librarySet('set', { name: 'Evenings', publicationIds: ['b1', 'germanItem'] }))
  await store.dispatch('LibraryStore/pushChanges', { publicationId: 'set' })
  expect(getSentData()).toEqual({ originalId: 'set', copyId: 'copy2' })
  expect(findPublication('set')).toMatchObject({ name: 'Evenings', readingTime: 200 })
  expect(findPublication('copy2')).toBeNull()
})

test('the changes in the copy of a study guide are transferred to the original, and the copy is removed', async () => {
  mockResponse(studyGuide('g2'))
  expect(await store.dispatch('LibraryStore/createStudyGuideCopy', { studyGuideId: 'g' })).toBe('g2')
  expect([findPublication('g')?.studyGuideCopyId, findPublication('g2')?.name]).toEqual(['g2', 'g2'])
  mockResponse({ ...studyGuide('g'), name: 'Better' })
  await store.dispatch('LibraryStore/pushChanges', { publicationId: 'g' })
  expect([findPublication('g')?.name, findPublication('g2')]).toEqual(['Better', null])
})

test('a refresh that started before an edit neither removes added publications nor restores deleted ones', async () => {
  let finishRefresh = (): void => undefined
  vi.spyOn(LibraryStoreService, 'loadStoreData').mockImplementationOnce(
    () =>
      new Promise((resolve) => {
        const common = [...catalogue, librarySet('set', { name: 'Old' }), librarySet('copy'), book('new')]
        finishRefresh = () => resolve([{ source: 'remote', publicationsData: { common } }])
      }),
  )
  const refresh = store.dispatch('LibraryStore/initStateByPublicationTypes', {
    publicationsTypes: ['Book', 'LibrarySet'],
  })
  mockResponse(librarySet('added'))
  await store.dispatch('LibraryStore/createSet')
  mockResponse({})
  await store.dispatch('LibraryStore/erasePublication', { publicationId: 'b1' })
  mockResponse({})
  await store.dispatch('LibraryStore/erasePublication', { publicationId: 'copy' })
  store.commit('LibraryStore/updatePublication', { pubId: 'added', attrs: { name: 'Changed' } })
  finishRefresh()
  await refresh
  expect(findPublication('added')?.name).toBe('Changed')
  expect(['new', 'b1', 'copy'].map((id) => findPublication(id)?.id)).toEqual(['new', undefined, undefined])
})
