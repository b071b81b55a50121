import { afterEach, expect, test, vi } from 'vitest'
import {
  excerpt,
  heading,
  openCompilationForTest,
  type TestCompilation,
} from '@/compilations/openCompilationForTest'
import { isExcerpt } from '@/compilations/items/CompilationEntry'
import { compilationRequests } from '@/compilations/requests/compilationRequests'
import { sharedCopies } from '@/compilations/requests/sharedCopies'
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

const answer = (data: unknown) => ({ data, status: 200, statusText: 'OK' }) as never

/** What stands on the screen, in its order. */
const readTexts = ({ store }: TestCompilation): string[] =>
  store.getters['CompilationsStore/getParagraphItems'].map(
    ({ paragraph = '' }) =>
      new DOMParser().parseFromString(paragraph, 'text/html').querySelector('p')!.innerText,
  )

const edit = ({ store }: TestCompilation) => store.commit('CompilationsStore/setIsEditMode', true)

const readStoredTexts = async (compilation: TestCompilation): Promise<string[]> => {
  const { items } = await compilation.readStored()
  const documents = await Compilations.getSelectionsByIds({ selectionsIds: items }, compilation.place)
  return documents.map(({ title, content }) => title ?? String(content).replace(/<[^>]+>/g, ''))
}

test('a compilation opens as one text, whose words carry the number of their new paragraph', async () => {
  const { store, id } = await openCompilationForTest([
    heading('One'),
    excerpt('red boat', { language: 'ar' }),
    excerpt('blue boat', { audio: '', alignment: [] }),
    excerpt('old boat'),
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

test('broken and foreign excerpts are read as far as they can be, and run nothing', async () => {
  const point = (logicalCharOffset: number) => ({ paragraphId: '7', logicalCharOffset })
  const compilation = await openCompilationForTest([
    excerpt('a', { locator: undefined }),
    excerpt('b', { locator: undefined, location: { startLocator: point(1), endLocator: point(4) } }),
    excerpt('c', { locator: 'none', publication: undefined, alignment: undefined, language: undefined }),
    excerpt('<img src=x onerror=alert(1)>d'),
  ])
  const places = compilation.store.getters['CompilationsStore/getSelections']().map((item) =>
    isExcerpt(item) ? item.location : '',
  )
  expect(places).toEqual(['7.10.17', '7.1.4', '', '7.10.17'])
  expect(readTexts(compilation)).toEqual(['a', 'b', 'c', 'd'])
  expect(JSON.stringify(compilation.store.getters['CompilationsStore/getParagraphItems'])).not.toContain(
    'onerror',
  )
})

test('Cancel drops every edit, and nothing was sent', async () => {
  const compilation = await openCompilationForTest([excerpt('a'), excerpt('b'), heading('One'), excerpt('c')])
  const { store, id, writes } = compilation
  edit(compilation)
  expect(store.getters['CompilationsStore/isEdited']).toBe(false)
  const section = { type: 'Section', compilationId: id, title: 'New', clientSortId: 'x' } as const
  await store.dispatch('CompilationsStore/appendSection', { compilationId: id, selection: section })
  expect(store.getters['CompilationsStore/isEdited']).toBe(true)
  await store.dispatch('CompilationsStore/moveSelectionDown', { compilationId: id, paraId: 'para_2' })
  await store.dispatch('CompilationsStore/removeSelection', { compilationId: id, paraId: 'para_2' })
  expect(readTexts(compilation)).toEqual(['New', 'a', 'One', 'c'])
  expect(store.getters['CompilationsStore/getEditMeta']).toMatchObject({ wordsCount: 4, audio: true })
  await store.dispatch('CompilationsStore/cancelEdit', id)
  expect(readTexts(compilation)).toEqual(['a', 'b', 'One', 'c'])
  expect(writes).toEqual([])
})

test.each([
  ['under the heading where it stands already', 'para_2', 0, ['One', 'a', 'b', 'Two', 'c', 'Three', 'd']],
  ['right behind a heading further on', 'para_2', 3, ['One', 'b', 'Two', 'a', 'c', 'Three', 'd']],
  ['to the end under the last heading', 'para_2', 5, ['One', 'b', 'Two', 'c', 'Three', 'd', 'a']],
])('an excerpt moves %s', async (_, paraId, target, expected) => {
  const items = [heading('One'), excerpt('a'), excerpt('b'), heading('Two'), excerpt('c'), heading('Three')]
  const compilation = await openCompilationForTest([...items, excerpt('d')])
  edit(compilation)
  const sectionId = compilation.store.getters['CompilationsStore/getSelections']()[target]?._id ?? ''
  await compilation.store.dispatch('CompilationsStore/moveToSection', { paraId, sectionId })
  expect(readTexts(compilation)).toEqual(expected)
})

test('a refused Save keeps the edits, and the next one stores them once, with what came from elsewhere', async () => {
  const compilation = await openCompilationForTest([excerpt('a'), excerpt('b', { audio: '', alignment: [] })])
  const { store, id, place } = compilation
  edit(compilation)
  const section = { type: 'Section', compilationId: id, title: 'New', clientSortId: 'x' } as const
  await store.dispatch('CompilationsStore/appendSection', { compilationId: id, selection: section })
  await store.dispatch('CompilationsStore/moveSelectionUp', { compilationId: id, paraId: 'para_3' })
  store.commit('CompilationsStore/updateMetaInfo', { title: 'Lake' })

  compilation.refuseOnce('persistCompilation')
  await expect(store.dispatch('CompilationsStore/saveMetaData', { compilationId: id })).rejects.toThrow()
  expect(store.getters['CompilationsStore/getIsEditMode']).toBe(true)
  expect(readTexts(compilation)).toEqual(['New', 'b', 'a'])
  expect(await readStoredTexts(compilation)).toEqual(['a', 'b'])

  await Compilations.appendSelection({ compilationId: id, selection: excerpt('other') }, place)
  await Compilations.persistCompilation({ compilation: { _id: id, description: 'Other' } }, place)
  await store.dispatch('CompilationsStore/saveMetaData', { compilationId: id })
  store.commit('CompilationsStore/setIsEditMode', false)
  const order = ['New', 'b', 'other', 'a']
  expect(readTexts(compilation)).toEqual(order)
  expect(await readStoredTexts(compilation)).toEqual(order)
  const meta = { title: 'Lake', description: 'Other' }
  expect(await compilation.readStored()).toMatchObject({ ...meta, wordsCount: 6, audio: true })
  expect(Object.keys(store.getters['CompilationsStore/getAudioLinks']())).toEqual(['para_3', 'para_4'])
  expect(store.getters['CompilationsStore/getMeta']()).toMatchObject({ name: 'Lake', paragraphsNumber: 3 })
})

/** The server shows everybody one of this id; the reader's own is gone. */
async function leaveToServer({ id, place, readStored }: TestCompilation): Promise<void> {
  const shown = { ...(await readStored()), default: true, sharingUrl: 'https://shared.test/' }
  const items = await Compilations.getSelectionsByIds({ selectionsIds: shown.items }, place)
  await Compilations.removeCompilation(id, place)
  const request = vi.mocked(RequestService.request)
  const askDevice = request.getMockImplementation()!
  const answerOf = (data: unknown) => ({ ok: true, data }) as never
  request.mockImplementation(async (...sent) => {
    const [, , action, , options] = sent
    if (action === 'getCompilationById') return answerOf(await readStored().catch(() => shown))
    return options?.forceOnline ? answerOf(items) : askDevice(...sent)
  })
}

test('a compilation that was deleted elsewhere says so at Save, and stays deleted', async () => {
  const compilation = await openCompilationForTest([excerpt('a')])
  const { store, id } = compilation
  edit(compilation)
  await leaveToServer(compilation)
  await expect(store.dispatch('CompilationsStore/saveMetaData', { compilationId: id })).rejects.toThrow()
  expect(readTexts(compilation)).toEqual(['a'])
  await expect(compilation.readStored()).rejects.toThrow()
})

test('whoever changes what everybody is shown gets a copy of his own, with its excerpts and a link of its own', async () => {
  const compilation = await openCompilationForTest([excerpt('a'), excerpt('b')])
  const { store, id } = compilation
  store.commit('CompilationsStore/setCompilation', { ...(await compilation.readStored()), default: true })
  edit(compilation)
  await leaveToServer(compilation)
  store.commit('CompilationsStore/updateMetaInfo', { title: 'Lake' })
  await store.dispatch('CompilationsStore/saveMetaData', { compilationId: id })
  const stored = await compilation.readStored()
  expect(stored).toMatchObject({ title: 'Lake', wordsCount: 4 })
  expect(stored).not.toHaveProperty('default')
  expect(stored).not.toHaveProperty('sharingUrl')
  expect(await readStoredTexts(compilation)).toEqual(['a', 'b'])

  const rest = vi.spyOn(RestClient, 'restRequest').mockResolvedValue(answer({ url: 'https://shared.test/' }))
  await store.dispatch('CompilationsStore/share', id)
  const { sharingId } = await compilation.readStored()
  expect(sharingId).toMatch(/^compilation-/)
  expect(rest.mock.lastCall?.[3]).toMatchObject({ _id: sharingId, title: 'Lake' })
})

test('whoever has a copy of what everybody is shown keeps each excerpt once, and what he changed in it', async () => {
  const compilation = await openCompilationForTest([excerpt('a'), excerpt('b'), heading('c'), heading('d')])
  const { store, id, place } = compilation
  edit(compilation)
  await leaveToServer(compilation)
  const selections = [excerpt('a'), heading('c'), excerpt('own')]
  await Compilations.persistCompilation({ compilation: { _id: id, isShared: true }, selections }, place)
  for (const paraId of ['para_3', 'para_2']) {
    await store.dispatch('CompilationsStore/moveSelectionUp', { compilationId: id, paraId })
  }
  for (const [paraId, title] of Object.entries({ para_1: 'C', para_4: 'D' })) {
    await store.dispatch('CompilationsStore/updateSectionTitle', { compilationId: id, paraId, title })
  }
  await store.dispatch('CompilationsStore/saveMetaData', { compilationId: id })
  expect(await readStoredTexts(compilation)).toEqual(['C', 'own', 'a', 'D'])
  expect(readTexts(compilation)).toEqual(['C', 'own', 'a', 'D'])
})

test('only a shared compilation has a copy on the server, which follows what is stored', async () => {
  const { store, id, place, readStored } = await openCompilationForTest([
    excerpt('a', { audio: 's.m4a?RunId=1' }),
  ])
  const sent: CompilationDocument[] = []
  const rest = vi.spyOn(RestClient, 'restRequest').mockImplementation(async (...[, , , copy]) => {
    sent.push(copy as CompilationDocument)
    return answer({ url: 'https://shared.test/' })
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
  expect((await readStored()).sharingUrl).toBe('https://shared.test/')

  rest.mockRejectedValueOnce(new Error('offline'))
  await add()
  expect((await readStored()).items).toHaveLength(3)
  await expect.poll(() => rest).toHaveBeenCalledTimes(2)
  // Another device has added one meanwhile.
  vi.mocked(agentService.syncData).mockImplementationOnce(async () => {
    await Compilations.appendSelection({ compilationId: id, selection: excerpt('other') }, place)
    return { synced: true, progressEvent: false, isOnline: true }
  })
  OnlineStatusMonitor.setOnline()
  await expect.poll(() => sent.at(-1)?.items.length).toBe(4)

  // Deleted on another device: a refresh says what it is, and takes the answer for an end.
  expect(sent.map((copy) => 'isRefresh' in copy)).toEqual([false, true])
  rest.mockResolvedValueOnce(answer({ message: 'Gone', isWithdrawn: true }))
  await add()
  await expect.poll(() => rest).toHaveBeenCalledTimes(4)
  OnlineStatusMonitor.setOnline()
  await add()
  await expect.poll(() => sent.at(-1)?.items.length).toBe(6)
  expect(rest).toHaveBeenCalledTimes(5)
})

test.each([
  ['has taken an excerpt out', 'https://shared.test/'],
  ['has just shared it, too', undefined],
])('a public copy waits until the documents are in step: another device %s', async (_, sharingUrl) => {
  const { store, id, place, readStored } = await openCompilationForTest([excerpt('a'), excerpt('b')])
  await Compilations.persistCompilation({ compilation: { _id: id, sharingUrl } }, place)
  const [, selectionId = ''] = (await readStored()).items
  const rest = vi.spyOn(RestClient, 'restRequest').mockResolvedValue(answer({ url: 'https://shared.test/' }))
  const sync = vi.mocked(agentService.syncData)
  // The document server answers with an error.
  sync.mockResolvedValueOnce({ synced: false, progressEvent: false, isOnline: true })
  sync.mockImplementationOnce(async () => {
    const compilation = { _id: id, sharingUrl: 'https://shared.test/' }
    await Compilations.persistCompilation({ compilation }, place)
    await Compilations.removeSelection({ compilationId: id, selectionId }, place)
    return { synced: true, progressEvent: false, isOnline: true }
  })
  await store.dispatch('CompilationsStore/duplicateSelection', { compilationId: id, paraId: 'para_1' })
  OnlineStatusMonitor.setOnline()
  const isOfA = { content: excerpt('a').content }
  await expect
    .poll(() => rest.mock.calls.map(([, , , copy]) => copy))
    .toMatchObject([{ items: [isOfA, isOfA] }])
})

test('whoever has changed what he took over shares a copy of his own, which goes when he deletes it', async () => {
  const { store, place } = await openCompilationForTest([])
  const taken = { _id: 'compilation-x', title: 'Hills', isShared: true, authorId: 'bob' }
  await Compilations.persistCompilation({ compilation: taken, selections: [excerpt('a')] }, place)
  const sent: [action: unknown, id?: string][] = []
  const rest = vi.spyOn(RestClient, 'restRequest').mockImplementation(async (...[, , action, data]) => {
    const { _id, compilationId = _id } = data as { _id?: string; compilationId?: string }
    sent.push([action, compilationId])
    return answer({ url: `https://shared.test/${compilationId}/` })
  })
  const share = () => store.dispatch('CompilationsStore/share', taken._id)
  const read = () => Compilations.getCompilationById(taken._id, place)
  expect(await share()).toBe('https://shared.test/compilation-x/')
  expect(await read()).not.toHaveProperty('sharingUrl')

  await Compilations.appendSelection({ compilationId: taken._id, selection: heading('New') }, place)
  const [sharingUrl, again] = await Promise.all([share(), share()])
  const { sharingId = '' } = await read()
  expect(sharingId).not.toBe(taken._id)
  expect([sharingUrl, again]).toEqual(Array(2).fill(`https://shared.test/${sharingId}/`))
  expect(await read()).toMatchObject({ _id: taken._id, sharingUrl })
  // It names no author when that is a guest.
  vi.spyOn(HttpClient, 'get').mockResolvedValue(answer({ _id: sharingId, items: [] }))
  expect(await store.dispatch('CompilationsStore/uploadSharedCompilation', sharingId)).toBe(taken._id)

  rest.mockRejectedValueOnce(new Error('offline'))
  await store.dispatch('CompilationsStore/remove', taken._id)
  await expect.poll(() => rest).toHaveBeenCalledTimes(4)
  OnlineStatusMonitor.setOnline()
  await expect.poll(() => sent.at(-1)).toEqual(['withdraw', sharingId])
})

test.each<[string, { sharingUrl?: string; isDefault?: boolean; isSent?: boolean }, string[]]>([
  ['a shared compilation leaves no public copy', { sharingUrl: 'https://shared.test/' }, ['sharedCopies']],
  ['one that everybody could share leaves none either', { isDefault: true }, ['sharedCopies']],
  ['one whose link never came leaves none either', { isSent: true }, ['sharedCopies']],
  ['one that was never shared has nothing to withdraw', {}, []],
])('a page that is closed while it deletes %s', async (_, { sharingUrl, isDefault, isSent }, expected) => {
  const { store, id, place } = await openCompilationForTest([excerpt('a')])
  await Compilations.persistCompilation({ compilation: { _id: id, sharingUrl } }, place)
  if (isDefault) await Compilations.changeDefaultCompilation({ compilationId: id, isDefault }, place)
  const owner = crypto.randomUUID()
  vi.spyOn(agentService, 'getOwner').mockReturnValue(owner)
  vi.spyOn(RestClient, 'restRequest').mockRejectedValue(new Error('offline'))
  if (isSent) await expect(sharedCopies.persist(id)).rejects.toThrow()
  let waiting: string[] = []
  vi.spyOn(compilationRequests, 'removeCompilation').mockImplementation(async () => {
    waiting = await listWaitingSetNames(owner)
  })
  await store.dispatch('CompilationsStore/remove', id)
  expect(waiting).toEqual(expected)
})

test('a back-end that cannot withdraw a copy is asked once, one that has not understood is asked again', async () => {
  const { store, place } = await openCompilationForTest([])
  const asked: string[] = []
  vi.spyOn(RestClient, 'restRequest').mockImplementation(async (...[, , , data]) => {
    const { compilationId } = data as { compilationId: string }
    asked.push(compilationId)
    throw new HttpFailure('', { url: '' }, Number(compilationId.slice(-3)))
  })
  const ids = ['compilation-404', 'compilation-400']
  for (const _id of ids) {
    const compilation = { _id, sharingUrl: 'https://shared.test/' }
    await Compilations.persistCompilation({ compilation }, place)
    await store.dispatch('CompilationsStore/remove', _id)
  }
  await expect.poll(() => asked).toEqual(ids)
  OnlineStatusMonitor.setOnline()
  await expect.poll(() => asked).toEqual([...ids, 'compilation-400'])
})

test('a page that is closed as soon as an edit is stored has noted that the public copy is behind', async () => {
  const compilation = await openCompilationForTest([excerpt('a'), excerpt('b')])
  const { store, id } = compilation
  vi.spyOn(agentService, 'getOwner').mockReturnValue('eve')
  const rest = vi.spyOn(RestClient, 'restRequest').mockResolvedValue(answer({ url: 'https://shared.test/' }))
  await store.dispatch('CompilationsStore/share', id)
  rest.mockRejectedValue(new Error('offline'))
  const { persistCompilation } = compilationRequests
  let waiting: string[] = []
  vi.spyOn(compilationRequests, 'persistCompilation').mockImplementation(async (data) => {
    waiting = await listWaitingSetNames('eve')
    return persistCompilation(data)
  })
  edit(compilation)
  await store.dispatch('CompilationsStore/removeSelection', { compilationId: id, paraId: 'para_1' })
  await store.dispatch('CompilationsStore/saveMetaData', { compilationId: id })
  expect(waiting).toEqual(['sharedCopies'])
})

test('a public copy that is behind when its author signs out waits for him', async () => {
  const { id, place } = await openCompilationForTest([])
  await Compilations.persistCompilation(
    { compilation: { _id: id, sharingUrl: 'https://shared.test/' } },
    place,
  )
  const author = crypto.randomUUID()
  const owner = vi.spyOn(agentService, 'getOwner').mockReturnValue(author)
  vi.mocked(agentService.syncData).mockImplementationOnce(async () => {
    // The next one has no such compilation.
    owner.mockReturnValue('next')
    vi.mocked(RequestService.request).mockResolvedValue(answer(null))
    vi.mocked(agentService.isAllowRequest).mockResolvedValue(false)
    return { synced: false, progressEvent: false, isOnline: true }
  })
  await sharedCopies.refresh(id)
  expect(await listWaitingSetNames(author)).toEqual(['sharedCopies'])
})

test('sharing what the library shows to everybody writes nothing among one’s own', async () => {
  const { store, id, place, readStored } = await openCompilationForTest([excerpt('a')])
  await Compilations.changeDefaultCompilation({ compilationId: id, isDefault: true }, place)
  vi.spyOn(RestClient, 'restRequest').mockResolvedValue(answer({ url: 'https://shared.test/' }))
  expect(await store.dispatch('CompilationsStore/share', id)).toBe('https://shared.test/')
  expect(await readStored()).not.toHaveProperty('sharingUrl')
})

test('a shared compilation is taken in once, as one’s own and private', async () => {
  const { store, place } = await openCompilationForTest([])
  const shared = { _id: 'compilation-x', _rev: '3-a', authorId: 'bob', title: 'Hills', default: true }
  const items = [{ ...excerpt('a'), _id: 'compitem-1', _rev: '1-a' }]
  const get = vi
    .spyOn(HttpClient, 'get')
    .mockResolvedValue(answer({ ...shared, items, wordsCount: 2, sharingUrl: 'https://shared.test/' }))
  await expect(store.dispatch('CompilationsStore/uploadSharedCompilation', '../x')).rejects.toThrow()
  expect(get).not.toHaveBeenCalled()

  const take = () => store.dispatch('CompilationsStore/uploadSharedCompilation', 'compilation-x')
  expect([await take(), await take()]).toEqual(['compilation-x', 'compilation-x'])
  expect(get).toHaveBeenCalledWith('https://server.test/ab-qor/compilation-x.json')
  const taken = await Compilations.getCompilationById('compilation-x', place)
  expect(taken).toMatchObject({ isShared: true, authorId: 'bob', wordsCount: 2, selectionsCount: 1 })
  expect(taken).not.toHaveProperty('default')
  expect(taken).not.toHaveProperty('sharingUrl')
  expect(taken.items).not.toContain('compitem-1')
})
