import { afterEach, expect, onTestFinished, test, vi } from 'vitest'
import { AssetsManager } from '@/assets/AssetsManager'
import {
  createExcerpt,
  createSection,
  openCompilationForTest,
  type TestCompilation,
} from '@/compilations/openCompilationForTest'
import { isExcerpt } from '@/compilations/items/ExcerptOrSection'
import { compilationRequests } from '@/compilations/requests/compilationRequests'
import { savedChanges } from '@/compilations/requests/savedChanges'
import { sharedCopies } from '@/compilations/requests/sharedCopies'
import { AppConstants } from '@/core/constants/AppConstants'
import { runStoreHooks } from '@/core/store'
import { agentService } from '@/data/agent/agentService'
import { Compilations } from '@/data/controllers/Compilations'
import type { CompilationDocument } from '@/data/documents/UserDocuments'
import { HttpClient } from '@/data/HttpClient'
import { HttpFailure } from '@/data/HttpFailure'
import { RequestService } from '@/data/RequestService'
import { RestClient } from '@/data/RestClient'
import { listWaitingSetNames } from '@/data/waitingStates'
import { OnlineStatusMonitor } from '@/platform/OnlineStatusMonitor'

afterEach(() => vi.restoreAllMocks())

const createResponse = (data: unknown) => ({ data, status: 200, statusText: 'OK' }) as never

/** Returns the texts of all items that the reader shows. */
const getShownTexts = ({ store }: TestCompilation): string[] =>
  store.getters['CompilationsStore/getParagraphItems'].map(
    ({ paragraph = '' }) =>
      new DOMParser().parseFromString(paragraph, 'text/html').querySelector('p')!.innerText,
  )

const startEditing = ({ store }: TestCompilation) => store.commit('CompilationsStore/setIsEditMode', true)

/** Returns the texts of all items in the saved compilation. */
const loadStoredTexts = async (compilation: TestCompilation): Promise<string[]> => {
  const { items } = await compilation.loadStored()
  const documents = await Compilations.getSelectionsByIds({ selectionsIds: items }, compilation.context)
  return documents.map(({ title, content }) => title ?? String(content).replace(/<[^>]+>/g, ''))
}

test('an open compilation provides its text, narration, sections and links', async () => {
  const { store, id } = await openCompilationForTest([
    createSection('One'),
    createExcerpt('red boat', { language: 'ar' }),
    createExcerpt('blue boat', { audio: '', alignment: [] }),
    createExcerpt('old boat'),
  ])
  const { getters } = store
  expect(getters['CompilationsStore/getMeta']()).toMatchObject({
    name: 'Sea',
    audio: true,
    paragraphsNumber: 3,
  })
  expect(getters['CompilationsStore/isPublicationHasRtl']).toBe(true)
  expect(getters['CompilationsStore/getFirstAudioParagraph']()).toBe('para_2')
  expect(getters['CompilationsStore/getNextVoicedParaId'](id, 'para_2')).toBe('para_4')
  expect(getters['CompilationsStore/getNextVoicedParaId'](id, 'para_4')).toBeNull()
  expect(getters['CompilationsStore/getParagraphAlignment'](id, 'para_4')?.[1]).toEqual(['4.0.3', '4.3.7'])
  expect(getters['CompilationsStore/getAudioLinks']().para_4).toContain('/files/b1/sound.m4a')
  expect(getters['CompilationsStore/getParaIdFromStartToEnd']('para_2', 'para_9')).toHaveLength(3)
  expect(getters['CompilationsStore/getSections']).toMatchObject([{ index: 0, selectionsNum: 3 }])
  expect(getters['CompilationsStore/getSelectionLinkToShare']({ compilationId: id, paraId: 'para_2' })).toBe(
    'https://reader.test/boats/?uid=ann&paraId=para_7&selectionString=7.10~7.17',
  )
})

test('excerpts with damaged or old data are shown, and their markup is sanitized', async () => {
  const point = (logicalCharOffset: number) => ({ paragraphId: '7', logicalCharOffset })
  const compilation = await openCompilationForTest([
    createExcerpt('a', { locator: undefined }),
    createExcerpt('b', { locator: undefined, location: { startLocator: point(1), endLocator: point(4) } }),
    createExcerpt('c', {
      locator: 'none',
      publication: undefined,
      alignment: undefined,
      language: undefined,
    }),
    createExcerpt('<img src=x onerror=alert(1)>d'),
  ])
  const locations = compilation.store.getters['CompilationsStore/getSelections']().map((item) =>
    isExcerpt(item) ? item.location : '',
  )
  expect(locations).toEqual(['7.10.17', '7.1.4', '', '7.10.17'])
  expect(getShownTexts(compilation)).toEqual(['a', 'b', 'c', 'd'])
  expect(JSON.stringify(compilation.store.getters['CompilationsStore/getParagraphItems'])).not.toContain(
    'onerror',
  )
})

test('an excerpt that is added to the open compilation appears in its text', async () => {
  const compilation = await openCompilationForTest([createExcerpt('a'), createExcerpt('b')])
  const excerpt = { compilationId: compilation.id, paraId: 'para_1' }
  await compilation.store.dispatch('CompilationsStore/duplicateSelection', excerpt)
  expect(getShownTexts(compilation)).toEqual(['a', 'a', 'b'])
})

test('an excerpt that is added to another compilation does not appear in the open one', async () => {
  const compilation = await openCompilationForTest([createExcerpt('a')])
  const { store, id, context } = compilation
  const { _id: compilationId } = await Compilations.persistCompilation({ compilation: {} }, context)
  const selection = store.getters['CompilationsStore/getCopySelectionQueryByParaId'](id, 'para_1')!
  await store.dispatch('CompilationsStore/appendSelection', { compilationId, selection })
  expect(getShownTexts(compilation)).toEqual(['a'])
  expect((await Compilations.getCompilationById(compilationId, context)).items).toHaveLength(1)
})

test('after a sign-out, the store contains no compilation of the previous user', async () => {
  const { store, id } = await openCompilationForTest([createExcerpt('a')])
  await runStoreHooks(store, 'onSignOut')
  expect(store.getters['CompilationsStore/getMeta']()).toBeNull()
  expect(store.getters['CompilationsStore/getFullCompilationData'](id)).toEqual({ selections: [] })
})

test('canceling edit mode discards all changes without a request', async () => {
  const compilation = await openCompilationForTest([
    createExcerpt('a'),
    createExcerpt('b'),
    createSection('One'),
    createExcerpt('c'),
  ])
  const { store, id, writeActions } = compilation
  startEditing(compilation)
  expect(store.getters['CompilationsStore/isEdited']).toBe(false)
  const section = { type: 'Section', compilationId: id, title: 'New', clientSortId: 'x' } as const
  await store.dispatch('CompilationsStore/appendSection', { compilationId: id, selection: section })
  expect(store.getters['CompilationsStore/isEdited']).toBe(true)
  await store.dispatch('CompilationsStore/moveSelectionDown', { compilationId: id, paraId: 'para_2' })
  await store.dispatch('CompilationsStore/removeSelection', { compilationId: id, paraId: 'para_2' })
  const cover = { compilationId: id, coverFileName: 'sea.webp' }
  await store.dispatch('CompilationsStore/changeCompilationCover', cover)
  expect(getShownTexts(compilation)).toEqual(['New', 'a', 'One', 'c'])
  expect(store.getters['CompilationsStore/getEditMeta']).toMatchObject({ wordsCount: 4, audio: true })
  await store.dispatch('CompilationsStore/cancelEdit', id)
  expect(getShownTexts(compilation)).toEqual(['a', 'b', 'One', 'c'])
  expect(writeActions).toEqual([])
})

test.each([
  ['the section that it is already in', 'para_2', 0, ['One', 'a', 'b', 'Two', 'c', 'Three', 'd']],
  ['another section', 'para_2', 3, ['One', 'b', 'Two', 'a', 'c', 'Three', 'd']],
  ['the last section', 'para_2', 5, ['One', 'b', 'Two', 'c', 'Three', 'd', 'a']],
])(
  'moving an excerpt to a section puts it in the right position: %s',
  async (_title, paraId, sectionIndex, expected) => {
    const items = [
      createSection('One'),
      createExcerpt('a'),
      createExcerpt('b'),
      createSection('Two'),
      createExcerpt('c'),
      createSection('Three'),
    ]
    const compilation = await openCompilationForTest([...items, createExcerpt('d')])
    startEditing(compilation)
    const sectionId = compilation.store.getters['CompilationsStore/getSelections']()[sectionIndex]?._id ?? ''
    await compilation.store.dispatch('CompilationsStore/moveToSection', { paraId, sectionId })
    expect(getShownTexts(compilation)).toEqual(expected)
  },
)

test('saving again after a failure saves all changes once, and merges them with those of another device', async () => {
  const compilation = await openCompilationForTest([
    createExcerpt('a'),
    createExcerpt('b', { audio: '', alignment: [] }),
  ])
  const { store, id, context } = compilation
  startEditing(compilation)
  const section = { type: 'Section', compilationId: id, title: 'New', clientSortId: 'x' } as const
  await store.dispatch('CompilationsStore/appendSection', { compilationId: id, selection: section })
  await store.dispatch('CompilationsStore/moveSelectionUp', { compilationId: id, paraId: 'para_3' })
  store.commit('CompilationsStore/updateMetaInfo', { title: 'Lake' })

  compilation.refuseOnce('persistCompilation')
  await expect(store.dispatch('CompilationsStore/saveMetaData', { compilationId: id })).rejects.toThrow()
  expect(store.getters['CompilationsStore/getIsEditMode']).toBe(true)
  expect(getShownTexts(compilation)).toEqual(['New', 'b', 'a'])
  expect(await loadStoredTexts(compilation)).toEqual(['a', 'b'])

  await Compilations.appendSelection({ compilationId: id, selection: createExcerpt('other') }, context)
  await Compilations.persistCompilation({ compilation: { _id: id, description: 'Other' } }, context)
  await store.dispatch('CompilationsStore/saveMetaData', { compilationId: id })
  store.commit('CompilationsStore/setIsEditMode', false)
  const mergedTexts = ['New', 'b', 'other', 'a']
  expect(getShownTexts(compilation)).toEqual(mergedTexts)
  expect(await loadStoredTexts(compilation)).toEqual(mergedTexts)
  const meta = { title: 'Lake', description: 'Other' }
  expect(await compilation.loadStored()).toMatchObject({ ...meta, wordsCount: 6, audio: true })
  expect(Object.keys(store.getters['CompilationsStore/getAudioLinks']())).toEqual(['para_3', 'para_4'])
  expect(store.getters['CompilationsStore/getMeta']()).toMatchObject({ name: 'Lake', paragraphsNumber: 3 })
})

test('changes that the user makes while a compilation is being saved are saved, too', async () => {
  const compilation = await openCompilationForTest(['a', 'b', 'c', 'd'].map((text) => createExcerpt(text)))
  const { store, id } = compilation
  startEditing(compilation)
  const removeFirst = () =>
    store.dispatch('CompilationsStore/removeSelection', { compilationId: id, paraId: 'para_1' })
  const { persistCompilation } = compilationRequests
  vi.spyOn(compilationRequests, 'persistCompilation').mockImplementationOnce(async (data) => {
    await removeFirst()
    return persistCompilation(data)
  })
  // This is called when the changes are saved, but edit mode has not ended yet.
  vi.spyOn(AssetsManager, 'destroyPublicationAssetState').mockImplementationOnce(removeFirst)
  await removeFirst()
  await store.dispatch('CompilationsStore/saveMetaData', { compilationId: id })
  store.commit('CompilationsStore/setIsEditMode', false)
  expect([getShownTexts(compilation), await loadStoredTexts(compilation)]).toEqual([['d'], ['d']])
})

test.each<[string, (remove: () => Promise<void>) => void]>([
  [
    'while it is being saved',
    (remove) => {
      const { persistCompilation } = compilationRequests
      vi.spyOn(compilationRequests, 'persistCompilation').mockImplementationOnce(async (data) => {
        await remove()
        return persistCompilation(data)
      })
    },
  ],
  [
    'after it was saved, but before edit mode ends',
    (remove) => vi.spyOn(AssetsManager, 'destroyPublicationAssetState').mockImplementationOnce(remove),
  ],
])('a new section does not come back if the user removes it %s', async (_title, interruptSave) => {
  const compilation = await openCompilationForTest([createExcerpt('a')])
  const { store, id } = compilation
  startEditing(compilation)
  const selection = { type: 'Section', compilationId: id, title: 'New', clientSortId: 'x' } as const
  await store.dispatch('CompilationsStore/appendSection', { compilationId: id, selection })
  interruptSave(() =>
    store.dispatch('CompilationsStore/removeSelection', { compilationId: id, paraId: 'para_1' }),
  )
  await store.dispatch('CompilationsStore/saveMetaData', { compilationId: id })
  expect([getShownTexts(compilation), await loadStoredTexts(compilation)]).toEqual([['a'], ['a']])
})

test.each([
  ['are saved when the device is online again', false, ['b']],
  ['are not saved later if the user discards them', true, ['a', 'b']],
])('changes of a compilation that could not be saved %s', async (_title, isCanceled, texts) => {
  const compilation = await openCompilationForTest([createExcerpt('a'), createExcerpt('b')])
  const { store, id } = compilation
  startEditing(compilation)
  await store.dispatch('CompilationsStore/removeSelection', { compilationId: id, paraId: 'para_1' })
  compilation.refuseOnce('persistCompilation')
  await expect(store.dispatch('CompilationsStore/saveMetaData', { compilationId: id })).rejects.toThrow()
  if (isCanceled) await store.dispatch('CompilationsStore/cancelEdit', id)
  OnlineStatusMonitor.setOnline()
  await savedChanges.flush(id)
  expect(await loadStoredTexts(compilation)).toEqual(texts)
})

test('a section that the user adds just after edit mode has ended can still be saved', async () => {
  const compilation = await openCompilationForTest([createExcerpt('a')])
  const { store, id } = compilation
  const selection = { type: 'Section', compilationId: id, title: 'New', clientSortId: 'x' } as const
  await store.dispatch('CompilationsStore/appendSection', { compilationId: id, selection })
  expect(store.getters['CompilationsStore/isEdited']).toBe(true)
  expect(getShownTexts(compilation)).toEqual(['New', 'a'])
})

/** Saves another compilation of the user, with one excerpt, and returns its id. */
async function saveOtherCompilation({ context }: TestCompilation, text: string): Promise<string> {
  const request = { compilation: { title: 'Lake' }, selections: [createExcerpt(text)] }
  return (await Compilations.persistCompilation(request, context))._id
}

test('a compilation that the user opens while another one is being saved keeps its own items', async () => {
  const compilation = await openCompilationForTest([createExcerpt('a'), createExcerpt('b')])
  const { store, id } = compilation
  const nextId = await saveOtherCompilation(compilation, 'c')
  startEditing(compilation)
  await store.dispatch('CompilationsStore/removeSelection', { compilationId: id, paraId: 'para_1' })
  const { persistCompilation } = compilationRequests
  vi.spyOn(compilationRequests, 'persistCompilation').mockImplementationOnce(async (data) => {
    await compilation.open(nextId)
    return persistCompilation(data)
  })
  await store.dispatch('CompilationsStore/saveMetaData', { compilationId: id })
  expect(await loadStoredTexts(compilation)).toEqual(['b'])
  expect(getShownTexts(compilation)).toEqual(['c'])
})

test('a compilation that is still being saved does not receive the items of another one that the user begins to edit', async () => {
  const compilation = await openCompilationForTest([createExcerpt('a')])
  const { store, id } = compilation
  const nextId = await saveOtherCompilation(compilation, 'b')
  startEditing(compilation)
  vi.spyOn(AssetsManager, 'destroyPublicationAssetState').mockImplementationOnce(async () => {
    await compilation.open(nextId)
    startEditing(compilation)
  })
  await store.dispatch('CompilationsStore/saveMetaData', { compilationId: id })
  expect(await loadStoredTexts(compilation)).toEqual(['a'])
})

test.each([
  ['text', 'readFile', 'initPublicationContent'],
  ['narration', 'getAudioSourcePath', 'initPublicationAudio'],
] as const)(
  'a compilation keeps its %s if the user opens it while another one is loading',
  async (_title, method, action) => {
    const compilation = await openCompilationForTest([createExcerpt('a')])
    const { store, id, context } = compilation
    const audio = 'https://files.test/files/b2/sound.m4a'
    const request = { compilation: { title: 'Lake' }, selections: [createExcerpt('b', { audio })] }
    const { _id: nextId } = await Compilations.persistCompilation(request, context)
    const load = AssetsManager[method] as (...file: unknown[]) => Promise<never>
    vi.spyOn(AssetsManager, method).mockImplementationOnce(async (...file: unknown[]) => {
      const loaded = await load.apply(AssetsManager, file)
      await compilation.open(nextId)
      return loaded
    })
    await store.dispatch(`CompilationsStore/${action}`, { publicationId: id })
    expect(getShownTexts(compilation)).toEqual(['b'])
    expect(store.getters['CompilationsStore/getAudioLinks']().para_1).toContain('/files/b2/')
  },
)

/** Deletes the user's compilation. The server then responds with a default compilation that has the same id. */
async function replaceByDefaultCompilation({ id, context, loadStored }: TestCompilation): Promise<void> {
  const defaultCompilation = { ...(await loadStored()), default: true, sharingUrl: 'https://shared.test/' }
  const items = await Compilations.getSelectionsByIds({ selectionsIds: defaultCompilation.items }, context)
  await Compilations.removeCompilation(id, context)
  const request = vi.mocked(RequestService.request)
  const requestFromDevice = request.getMockImplementation()!
  const createServiceResponse = (data: unknown) => ({ ok: true, data }) as never
  request.mockImplementation(async (...parameters) => {
    const [, , action, , options] = parameters
    if (action === 'getCompilationById') {
      return createServiceResponse(await loadStored().catch(() => defaultCompilation))
    }
    return options?.forceOnline ? createServiceResponse(items) : requestFromDevice(...parameters)
  })
}

test('a title that another device saves while a new section is being saved is kept', async () => {
  const compilation = await openCompilationForTest([createExcerpt('a')])
  const { store, id, context, loadStored } = compilation
  startEditing(compilation)
  const selection = { type: 'Section', compilationId: id, title: 'One', clientSortId: 'x' } as const
  await store.dispatch('CompilationsStore/appendSection', { compilationId: id, selection })
  const { persistSelection } = compilationRequests
  vi.spyOn(compilationRequests, 'persistSelection').mockImplementationOnce(async (data) => {
    await Compilations.persistCompilation({ compilation: { _id: id, title: 'Lake' } }, context)
    return persistSelection(data)
  })
  await store.dispatch('CompilationsStore/saveMetaData', { compilationId: id })
  expect((await loadStored()).title).toBe('Lake')
})

test('an excerpt that another device removes during an edit does not come back', async () => {
  const compilation = await openCompilationForTest([createExcerpt('a'), createExcerpt('b')])
  const { store, id, context } = compilation
  startEditing(compilation)
  store.commit('CompilationsStore/updateMetaInfo', { title: 'Lake' })
  const [selectionId = ''] = (await compilation.loadStored()).items
  await Compilations.removeSelection({ compilationId: id, selectionId }, context)
  await store.dispatch('CompilationsStore/saveMetaData', { compilationId: id })
  expect(await compilation.loadStored()).toMatchObject({ title: 'Lake', selectionsCount: 1 })
})

test('deleting a compilation fails if the request is refused', async () => {
  const { store, id, refuseOnce } = await openCompilationForTest([createExcerpt('a')])
  refuseOnce('removeCompilation')
  await expect(store.dispatch('CompilationsStore/remove', id)).rejects.toThrow()
})

test('the shared copy of a compilation that could not be deleted is not withdrawn later', async () => {
  const { store, id, context, refuseOnce } = await openCompilationForTest([createExcerpt('a')])
  const compilation = { _id: id, sharingUrl: 'https://shared.test/' }
  await Compilations.persistCompilation({ compilation }, context)
  const rest = vi.spyOn(RestClient, 'restRequest').mockRejectedValue(new Error('offline'))
  refuseOnce('removeCompilation')
  await expect(store.dispatch('CompilationsStore/remove', id)).rejects.toThrow()
  rest.mockClear().mockResolvedValue(createResponse({ url: 'https://shared.test/' }))
  OnlineStatusMonitor.setOnline()
  await expect.poll(() => rest.mock.calls.map(([, , action]) => action)).toEqual(['persistForSharing'])
})

test('the shared copy of a compilation is withdrawn even if the response to its deletion is lost', async () => {
  const { store, id, context } = await openCompilationForTest([createExcerpt('a')])
  const compilation = { _id: id, sharingUrl: 'https://shared.test/' }
  await Compilations.persistCompilation({ compilation }, context)
  const rest = vi.spyOn(RestClient, 'restRequest').mockRejectedValue(new Error('offline'))
  vi.spyOn(compilationRequests, 'removeCompilation').mockImplementation(async () => {
    await Compilations.removeCompilation(id, context)
    vi.mocked(RequestService.request).mockRejectedValue(new Error('offline'))
    throw new Error('No response')
  })
  await expect(store.dispatch('CompilationsStore/remove', id)).rejects.toThrow()
  rest.mockClear().mockResolvedValue(createResponse({}))
  OnlineStatusMonitor.setOnline()
  await expect.poll(() => rest.mock.calls.map(([, , action]) => action)).toEqual(['withdraw'])
})

test('saving a compilation that another device has deleted fails, and does not restore it', async () => {
  const compilation = await openCompilationForTest([createExcerpt('a')])
  const { store, id } = compilation
  startEditing(compilation)
  await replaceByDefaultCompilation(compilation)
  await expect(store.dispatch('CompilationsStore/saveMetaData', { compilationId: id })).rejects.toThrow()
  expect(getShownTexts(compilation)).toEqual(['a'])
  await expect(compilation.loadStored()).rejects.toThrow()
})

test('saving a changed default compilation creates a copy with its own excerpts and link', async () => {
  const compilation = await openCompilationForTest([createExcerpt('a'), createExcerpt('b')])
  const { store, id } = compilation
  store.commit('CompilationsStore/setCompilation', { ...(await compilation.loadStored()), default: true })
  startEditing(compilation)
  await replaceByDefaultCompilation(compilation)
  store.commit('CompilationsStore/updateMetaInfo', { title: 'Lake' })
  await store.dispatch('CompilationsStore/saveMetaData', { compilationId: id })
  const stored = await compilation.loadStored()
  expect(stored).toMatchObject({ title: 'Lake', wordsCount: 4 })
  expect(stored).not.toHaveProperty('default')
  expect(stored).not.toHaveProperty('sharingUrl')
  expect(await loadStoredTexts(compilation)).toEqual(['a', 'b'])

  const rest = vi
    .spyOn(RestClient, 'restRequest')
    .mockResolvedValue(createResponse({ url: 'https://shared.test/' }))
  await store.dispatch('CompilationsStore/share', id)
  const { sharingId } = await compilation.loadStored()
  expect(sharingId).toMatch(/^compilation-/)
  expect(rest.mock.lastCall?.[3]).toMatchObject({ _id: sharingId, title: 'Lake' })
})

test('changes of a default compilation are saved in the copy that the user already has', async () => {
  const compilation = await openCompilationForTest([
    createExcerpt('a'),
    createExcerpt('b'),
    createSection('c'),
    createSection('d'),
  ])
  const { store, id, context } = compilation
  startEditing(compilation)
  await replaceByDefaultCompilation(compilation)
  const selections = [createExcerpt('a'), createSection('c'), createExcerpt('own')]
  await Compilations.persistCompilation({ compilation: { _id: id, isShared: true }, selections }, context)
  for (const paraId of ['para_3', 'para_2']) {
    await store.dispatch('CompilationsStore/moveSelectionUp', { compilationId: id, paraId })
  }
  for (const [paraId, title] of Object.entries({ para_1: 'C', para_4: 'D' })) {
    await store.dispatch('CompilationsStore/updateSectionTitle', { compilationId: id, paraId, title })
  }
  await store.dispatch('CompilationsStore/saveMetaData', { compilationId: id })
  expect(await loadStoredTexts(compilation)).toEqual(['C', 'own', 'a', 'D'])
  expect(getShownTexts(compilation)).toEqual(['C', 'own', 'a', 'D'])
})

test('the server receives no copy until a compilation is shared, and then every later change', async () => {
  const { store, id, context, loadStored } = await openCompilationForTest([
    createExcerpt('a', { audio: 's.m4a?RunId=1' }),
  ])
  const sent: CompilationDocument[] = []
  const rest = vi.spyOn(RestClient, 'restRequest').mockImplementation(async (...[, , , copy]) => {
    sent.push(copy as CompilationDocument)
    return createResponse({ url: 'https://shared.test/' })
  })
  const [item] = store.getters['CompilationsStore/getSelections']()
  const add = () =>
    store.dispatch('CompilationsStore/duplicateSelection', { compilationId: id, paraId: 'para_1' })
  await add()
  expect(isExcerpt(item)).toBe(true)
  expect(sent).toEqual([])

  expect(await store.dispatch('CompilationsStore/share', id)).toBe('https://shared.test/')
  expect(sent[0]?.items).toHaveLength(2)
  expect(JSON.stringify(sent)).not.toContain('RunId')
  expect((await loadStored()).sharingUrl).toBe('https://shared.test/')

  rest.mockRejectedValueOnce(new Error('offline'))
  await add()
  expect((await loadStored()).items).toHaveLength(3)
  await expect.poll(() => rest).toHaveBeenCalledTimes(2)
  // In the meantime, another device adds an excerpt.
  vi.mocked(agentService.syncData).mockImplementationOnce(async () => {
    await Compilations.appendSelection({ compilationId: id, selection: createExcerpt('other') }, context)
    return { synced: true, progressEvent: false, isOnline: true }
  })
  OnlineStatusMonitor.setOnline()
  await expect.poll(() => sent.at(-1)?.items.length).toBe(4)

  // If another device has withdrawn the copy, the server refuses the refresh, and it is not repeated.
  expect(sent.map((copy) => 'isRefresh' in copy)).toEqual([false, true])
  rest.mockResolvedValueOnce(createResponse({ message: 'Gone', isWithdrawn: true }))
  await add()
  await expect.poll(() => rest).toHaveBeenCalledTimes(4)
  OnlineStatusMonitor.setOnline()
  await add()
  await expect.poll(() => sent.at(-1)?.items.length).toBe(6)
  expect(rest).toHaveBeenCalledTimes(5)
})

test.each([
  ['has removed an excerpt', 'https://shared.test/'],
  ['has just shared the compilation', undefined],
])('a shared copy is only updated after the replication if another device %s', async (_title, sharingUrl) => {
  const { store, id, context, loadStored } = await openCompilationForTest([
    createExcerpt('a'),
    createExcerpt('b'),
  ])
  await Compilations.persistCompilation({ compilation: { _id: id, sharingUrl } }, context)
  const [, selectionId = ''] = (await loadStored()).items
  const rest = vi
    .spyOn(RestClient, 'restRequest')
    .mockResolvedValue(createResponse({ url: 'https://shared.test/' }))
  const sync = vi.mocked(agentService.syncData)
  // The first replication fails.
  sync.mockResolvedValueOnce({ synced: false, progressEvent: false, isOnline: true })
  sync.mockImplementationOnce(async () => {
    const compilation = { _id: id, sharingUrl: 'https://shared.test/' }
    await Compilations.persistCompilation({ compilation }, context)
    await Compilations.removeSelection({ compilationId: id, selectionId }, context)
    return { synced: true, progressEvent: false, isOnline: true }
  })
  await store.dispatch('CompilationsStore/duplicateSelection', { compilationId: id, paraId: 'para_1' })
  OnlineStatusMonitor.setOnline()
  const expectedItem = { content: createExcerpt('a').content }
  await expect
    .poll(() => rest.mock.calls.map(([, , , copy]) => copy))
    .toMatchObject([{ items: [expectedItem, expectedItem] }])
})

test('a changed imported compilation gets its own shared copy, which is withdrawn when it is deleted', async () => {
  const { store, context } = await openCompilationForTest([])
  const imported = { _id: 'compilation-x', title: 'Hills', isShared: true, authorId: 'bob' }
  await Compilations.persistCompilation({ compilation: imported, selections: [createExcerpt('a')] }, context)
  const sent: [action: unknown, id?: string][] = []
  const rest = vi.spyOn(RestClient, 'restRequest').mockImplementation(async (...[, , action, data]) => {
    const { _id, compilationId = _id } = data as { _id?: string; compilationId?: string }
    sent.push([action, compilationId])
    return createResponse({ url: `https://shared.test/${compilationId}/` })
  })
  const share = () => store.dispatch('CompilationsStore/share', imported._id)
  const loadImported = () => Compilations.getCompilationById(imported._id, context)
  expect(await share()).toBe('https://shared.test/compilation-x/')
  expect(await loadImported()).not.toHaveProperty('sharingUrl')

  await Compilations.appendSelection(
    { compilationId: imported._id, selection: createSection('New') },
    context,
  )
  const [sharingUrl, secondUrl] = await Promise.all([share(), share()])
  const { sharingId = '' } = await loadImported()
  expect(sharingId).not.toBe(imported._id)
  expect([sharingUrl, secondUrl]).toEqual(Array(2).fill(`https://shared.test/${sharingId}/`))
  expect(await loadImported()).toMatchObject({ _id: imported._id, sharingUrl })
  // The shared copy has no author, because a guest has shared it.
  vi.spyOn(HttpClient, 'get').mockResolvedValue(createResponse({ _id: sharingId, items: [] }))
  expect(await store.dispatch('CompilationsStore/uploadSharedCompilation', sharingId)).toBe(imported._id)

  rest.mockRejectedValueOnce(new Error('offline'))
  await store.dispatch('CompilationsStore/remove', imported._id)
  await expect.poll(() => rest).toHaveBeenCalledTimes(4)
  OnlineStatusMonitor.setOnline()
  await expect.poll(() => sent.at(-1)).toEqual(['withdraw', sharingId])
})

test.each<
  [string, { sharingUrl?: string; isDefault?: boolean; isSent?: boolean; isOffline?: boolean }, string[]]
>([
  ['it was shared', { sharingUrl: 'https://shared.test/' }, ['sharedCopies']],
  ['it is a default compilation, which any user can share', { isDefault: true }, ['sharedCopies']],
  ['it was sent to the server, but the response was lost', { isSent: true }, ['sharedCopies']],
  ['the device is offline, and another one may have shared it', { isOffline: true }, ['sharedCopies']],
  ['it was never shared', {}, []],
])(
  'before a compilation is deleted, the withdrawal of its shared copy is stored if it may have one (%s)',
  async (_title, { sharingUrl, isDefault, isSent, isOffline }, expected) => {
    const { store, id, context } = await openCompilationForTest([createExcerpt('a')])
    await Compilations.persistCompilation({ compilation: { _id: id, sharingUrl } }, context)
    if (isDefault) await Compilations.changeDefaultCompilation({ compilationId: id, isDefault }, context)
    const owner = crypto.randomUUID()
    vi.spyOn(agentService, 'getOwner').mockReturnValue(owner)
    vi.spyOn(RestClient, 'restRequest').mockRejectedValue(new Error('offline'))
    if (isSent) await expect(sharedCopies.publish(id)).rejects.toThrow()
    if (isOffline) OnlineStatusMonitor.setOffline()
    onTestFinished(() => OnlineStatusMonitor.setOnline())
    let waiting: string[] = []
    vi.spyOn(compilationRequests, 'removeCompilation').mockImplementation(async () => {
      waiting = await listWaitingSetNames(owner)
    })
    await store.dispatch('CompilationsStore/remove', id)
    expect(waiting).toEqual(expected)
  },
)

test('withdrawing a copy is repeated after an error, unless the server does not support it', async () => {
  const { store, context } = await openCompilationForTest([])
  const requestedIds: string[] = []
  vi.spyOn(RestClient, 'restRequest').mockImplementation(async (...[, , , data]) => {
    const { compilationId } = data as { compilationId: string }
    requestedIds.push(compilationId)
    // The id ends with the status of the response. With status 200, it is a refusal.
    const status = Number(compilationId.slice(-3))
    if (status === 200) return createResponse({ message: 'Not now' })
    throw new HttpFailure('', { url: '' }, status)
  })
  const ids = ['compilation-404', 'compilation-400', 'compilation-200']
  for (const _id of ids) {
    const compilation = { _id, sharingUrl: 'https://shared.test/' }
    await Compilations.persistCompilation({ compilation }, context)
    await store.dispatch('CompilationsStore/remove', _id)
  }
  await expect.poll(() => requestedIds).toEqual(ids)
  OnlineStatusMonitor.setOnline()
  await expect.poll(() => requestedIds).toEqual([...ids, 'compilation-400', 'compilation-200'])
})

test('an update of the shared copy is scheduled before the changes of a compilation are saved', async () => {
  const compilation = await openCompilationForTest([createExcerpt('a'), createExcerpt('b')])
  const { store, id } = compilation
  vi.spyOn(agentService, 'getOwner').mockReturnValue('eve')
  const rest = vi
    .spyOn(RestClient, 'restRequest')
    .mockResolvedValue(createResponse({ url: 'https://shared.test/' }))
  await store.dispatch('CompilationsStore/share', id)
  rest.mockRejectedValue(new Error('offline'))
  const { persistCompilation } = compilationRequests
  let waiting: string[] = []
  vi.spyOn(compilationRequests, 'persistCompilation').mockImplementation(async (data) => {
    waiting = await listWaitingSetNames('eve')
    return persistCompilation(data)
  })
  startEditing(compilation)
  await store.dispatch('CompilationsStore/removeSelection', { compilationId: id, paraId: 'para_1' })
  await store.dispatch('CompilationsStore/saveMetaData', { compilationId: id })
  expect(waiting).toEqual(['sharedCopies'])
})

test.each([
  ['does not have this compilation', null],
  ['has imported this compilation', { isShared: true }],
])(
  'an update of the shared copy waits for its owner if the next user %s',
  async (_title, nextCompilation) => {
    const { id, context } = await openCompilationForTest([])
    await Compilations.persistCompilation(
      { compilation: { _id: id, sharingUrl: 'https://shared.test/' } },
      context,
    )
    const userId = crypto.randomUUID()
    const owner = vi.spyOn(agentService, 'getOwner').mockReturnValue(userId)
    vi.mocked(agentService.syncData).mockImplementationOnce(async () => {
      owner.mockReturnValue('next-user')
      vi.mocked(RequestService.request).mockResolvedValue({ ok: true, data: nextCompilation } as never)
      vi.mocked(agentService.isAllowRequest).mockResolvedValue(false)
      return { synced: false, progressEvent: false, isOnline: true }
    })
    await sharedCopies.refresh(id)
    expect(await listWaitingSetNames(userId)).toEqual(['sharedCopies'])
  },
)

test('a compilation so large that sending it takes half a minute can be shared', async () => {
  const { store, id } = await openCompilationForTest([createExcerpt('a')])
  vi.spyOn(RestClient, 'restRequest').mockImplementation(async (...[, , , , options]) => {
    const { timeout = AppConstants.MAX_TIMEOUT } = options ?? {}
    if (timeout < 30_000) throw new Error(`no response within ${timeout} ms`)
    return createResponse({ url: 'https://shared.test/' })
  })
  expect(await store.dispatch('CompilationsStore/share', id)).toBe('https://shared.test/')
})

test('sharing a default compilation does not save the link in it', async () => {
  const { store, id, context, loadStored } = await openCompilationForTest([createExcerpt('a')])
  await Compilations.changeDefaultCompilation({ compilationId: id, isDefault: true }, context)
  vi.spyOn(RestClient, 'restRequest').mockResolvedValue(createResponse({ url: 'https://shared.test/' }))
  expect(await store.dispatch('CompilationsStore/share', id)).toBe('https://shared.test/')
  expect(await loadStored()).not.toHaveProperty('sharingUrl')
})

test('a link to a shared compilation does not open another one if the server answers with an empty object', async () => {
  const { store } = await openCompilationForTest([createExcerpt('a')])
  vi.spyOn(HttpClient, 'get').mockResolvedValue(createResponse({}))
  await expect(store.dispatch('CompilationsStore/uploadSharedCompilation', 'x')).rejects.toThrow()
})

test('a shared compilation is imported only once, as a private copy', async () => {
  const { store, context } = await openCompilationForTest([])
  const shared = { _id: 'compilation-x', _rev: '3-a', authorId: 'bob', title: 'Hills', default: true }
  const items = [{ ...createExcerpt('a'), _id: 'compitem-1', _rev: '1-a' }]
  const get = vi
    .spyOn(HttpClient, 'get')
    .mockResolvedValue(
      createResponse({ ...shared, items, wordsCount: 2, sharingUrl: 'https://shared.test/' }),
    )
  await expect(store.dispatch('CompilationsStore/uploadSharedCompilation', '../x')).rejects.toThrow()
  expect(get).not.toHaveBeenCalled()

  const importShared = () => store.dispatch('CompilationsStore/uploadSharedCompilation', 'compilation-x')
  // A double click on the link opens two tabs.
  expect(await Promise.all([importShared(), importShared()])).toEqual(['compilation-x', 'compilation-x'])
  expect(await importShared()).toBe('compilation-x')
  expect(get).toHaveBeenCalledWith('https://server.test/ab-qor/compilation-x.json')
  const imported = await Compilations.getCompilationById('compilation-x', context)
  expect(imported).toMatchObject({ isShared: true, authorId: 'bob', wordsCount: 2, selectionsCount: 1 })
  expect(imported).not.toHaveProperty('default')
  expect(imported).not.toHaveProperty('sharingUrl')
  expect(imported.items).not.toContain('compitem-1')
})
