import { beforeEach, describe, expect, test, vi } from 'vitest'
import { AssetsManager } from '@/assets/AssetsManager'
import type { PublicationTrackingItemView } from '@/assets/publication/PublicationTrackingItemView'
import { CompilationsStore } from '@/compilations/CompilationsStore'
import { Brands } from '@/core/constants/application/Brands'
import { ErrorTypes } from '@/core/constants/application/ErrorTypes'
import { createStoreForTest } from '@/core/createStoreForTest'
import type { RootStore } from '@/core/readerStore'
import { sanitize } from '@/core/sanitize'
import { SessionStorageJson } from '@/core/storage/SessionStorageJson'
import { BookRecord } from '@/library/records/BookRecord'
import { PlaybackStore } from '@/reader/narration/PlaybackStore'
import { OpenParameterStore } from '@/reader/opening/OpenParameterStore'
import { BookStore } from '@/reader/publication/BookStore'
import { PublicationStore } from '@/reader/publication/PublicationStore'
import { deserialize, type InTextLocator, type InTextRangeLocator } from '@/reader/text/LocatorModel'

const parseRange = (text: string) => deserialize(text) as InTextRangeLocator
const parsePosition = (text: string) => deserialize(text) as InTextLocator

/** The names of the books whose catalogue records were updated. */
const updatedNames: unknown[] = []
const book = new BookRecord({ id: 'book', name: 'Roses', slug: 'roses', version: '1' })
let store: RootStore

/** Returns the times of three words in paragraph 3 and one in paragraph 10, in the format of the alignment file. */
function createWordTimes(): ArrayBuffer {
  // Paragraph, start and end offset, start and end time.
  const words = [
    [3, 0, 4, 100, 400],
    [3, 4, 9, 450, 900],
    [3, 9, 12, 900, 1300],
    [10, 0, 4, 0, 300],
  ]
  const frames = new DataView(new ArrayBuffer(words.length * 14))
  words.forEach(([paragraph = 0, start = 0, end = 0, from = 0, to = 0], index) => {
    ;[paragraph, start, end].forEach((value, field) => frames.setInt16(index * 14 + field * 2, value))
    ;[from, to].forEach((value, field) => frames.setInt32(index * 14 + 6 + field * 4, value))
  })
  return frames.buffer
}

/** Opens a book with these texts, by paragraph number. */
function openBook(texts: Record<number, string>): void {
  const entries = Object.keys(texts).map((number, index) => {
    const id = `para_${number}`
    return [id, { id, index, start: index, offset: 1, paraNum: number, words: 1 }] as const
  })
  store.commit('BookStore/setMetaById', {
    bookId: 'book',
    meta: { fileName: 'book', name: 'Roses', author: 'Ann', language: 'es', audio: true },
  })
  store.commit('BookStore/setPublicationContentIndexById', {
    publicationId: 'book',
    contentIndex: Object.fromEntries(entries),
  })
  for (const item of store.getters['BookStore/getParagraphItems']) {
    item.paragraph = sanitize(`<p id="${item.id}">${texts[Number(item.paraNum)]}</p>`)
    item.hasContent = true
  }
}

beforeEach(() => {
  document.body.innerHTML = ''
  updatedNames.length = 0
  SessionStorageJson.set('previousRoute', null)
  store = createStoreForTest({
    BookStore,
    CompilationsStore,
    OpenParameterStore,
    PlaybackStore,
    PublicationStore,
    ContextStore: {
      getters: {
        brand: () => Brands.QOR,
        getClientReaderUrl: () => 'https://reader.test/',
        getPreviousNotBookRoute: () => null,
      },
    },
    UserStore: { getters: { getPublicUserId: () => 'u1' } },
    LibraryStore: {
      getters: { getPublicationById: () => () => book, getPublicationSlugById: () => () => 'roses' },
      actions: {
        actualizeBook: async (_store, { meta }) => void updatedNames.push(meta.name),
        updatePublicationSource: async () => {},
      },
    },
  })
})

describe('word times', () => {
  beforeEach(() => {
    openBook({ 3: 'Rose is red, now', 10: 'Word' })
    store.commit('BookStore/addPublicationAlignmentFromChunk', { alignmentChunk: createWordTimes() })
  })

  test.each([
    ['3.4', 450, 400],
    ['3.5', 900, 900],
    ['3.99', 900, 1300],
    ['4.0', null, null],
  ])(
    'text that begins at %s is narrated from %s ms on, and text that ends there until %s ms',
    (text, start, end) => {
      expect(store.getters['PublicationStore/getTimeByLocator']('book', parsePosition(text))).toBe(start)
      expect(store.getters['PublicationStore/getEndTimeByLocator']('book', parsePosition(text))).toBe(end)
    },
  )

  test.each([
    [0, '3.0.4'],
    [399, '3.0.4'],
    [400, '3.4.9'],
    [900, '3.9.12'],
    [5000, '3.9.12'],
  ])('the word that is spoken at %i ms is %s', (ms, word) => {
    expect(store.getters['PublicationStore/getLocatorByTime']('book', 'para_3', ms)).toBe(word)
  })

  test.each([
    ['3.4', '3.0.4'],
    ['10.0', '3.9.12'],
    ['3.0', null],
    ['3.5', undefined],
    ['4.0', null],
  ])('the word before position %s is %s', (text, word) => {
    expect(store.getters['PublicationStore/getPreviousLocator']('book', parsePosition(text))).toBe(word)
  })

  test('getLocatorFromStartToParaEnd extends a range to the end of its paragraph', () => {
    const toEnd = store.getters['PublicationStore/getLocatorFromStartToParaEnd'](parseRange('3.4.9'), 'book')
    expect(toEnd.serialize()).toBe('3.4.13')
  })

  test('isLastAudioLocator is true only for a range that ends with the last narrated word of its paragraph', () => {
    expect(
      ['3.0.12', '3.0.11', '3.0--10.4'].map((text) =>
        store.getters['PublicationStore/isLastAudioLocator'](parseRange(text)),
      ),
    ).toEqual([true, false, true])
  })

  test('getAlignmentPartFromLocator counts the offsets of the selected words from the first of them', () => {
    const part = store.getters['PublicationStore/getAlignmentPartFromLocator']({
      locator: parseRange('3.4.12'),
      bookId: 'book',
    })
    expect(part).toEqual([
      [
        [450, 900],
        [900, 1300],
      ],
      ['3.0.5', '3.5.8'],
    ])
  })
})

describe('selected text for a compilation', () => {
  const buildSelection = (text: string) =>
    store.dispatch('PublicationStore/buildCompilationSelectionFromLocator', {
      bookId: 'book',
      locator: parseRange(text),
    })

  test('text that is selected for a compilation becomes escaped markup', async () => {
    openBook({ 1: 'Ann &amp; <b>Bo</b><br>sing &lt;b>' })
    expect(await buildSelection('1.0.13')).toMatchObject({
      content: '<span class="itm-wrap">Ann &amp; Bo sing &lt;b&gt;</span>',
      wordsCount: 5,
      language: 'es',
      location: '1.0.13',
      alignment: [],
      publication: { id: 'book', locator: 'para_1', name: 'Roses' },
    })
    expect(await buildSelection('1.3.3')).toBeNull()
  })

  test('text that is selected for a compilation is split by paragraph, without empty ones', async () => {
    openBook({ 1: 'One two', 2: '', 3: 'Three four' })
    const selections = await buildSelection('1.3--3.5')
    expect(selections).toMatchObject([{ location: '1.3.6' }, { location: '3.0.5' }])
  })
})

test('selected text is returned with its link, paragraph number, author and title', () => {
  openBook({ 3: 'Rose is red' })
  document.body.innerHTML = '<p id="para_3" data-yrnid="b3"></p>'
  expect(
    store.getters['PublicationStore/getSelectedTextMetaBySelectionText'](parseRange('3.4.6'), 'book', 'is'),
  ).toEqual({
    text: 'is',
    textLink: 'https://reader.test/roses/?uid=u1&paraId=para_3&selectionString=b3.4~b3.6',
    paragraphNumber: '3',
    publicationAuthor: 'Ann',
    publicationTitle: 'Roses',
  })
})

describe('PublicationStore with a compilation', () => {
  beforeEach(async () => {
    openBook({ 1: 'One' })
    await store.dispatch('PublicationStore/setStoreNameByPubType', 'Compilation')
  })

  test('while a compilation is open, its data comes from CompilationsStore', () => {
    expect(store.getters['PublicationStore/isCompilationOpen']).toBe(true)
    expect(store.getters['PublicationStore/getParagraphItems']).toEqual([])
    expect(store.getters['PublicationStore/getBookSeo']).toBeNull()
    expect(store.getters['PublicationStore/getPublicationStyleClassName']('c')).toContain('qor-book-styles')
  })

  test('destroyPublicationState resets only the store of the open publication', async () => {
    await store.dispatch('PublicationStore/destroyPublicationState')
    expect(store.getters['PublicationStore/getStoreName']).toBe('BookStore')
    expect(store.getters['PublicationStore/contentLength']).toBe(1)
    await store.dispatch('PublicationStore/destroyPublicationState')
    expect(store.getters['PublicationStore/contentLength']).toBe(0)
  })
})

test.each([
  [
    { name: 'category-name', params: { name: 'Drama' } },
    { name: 'category-name', params: { name: 'Drama' } },
  ],
  [{ name: 'developlibraryset-setId' }, { name: 'library_set' }],
  [null, { name: 'library_language', params: { pathMatch: 'es' } }],
])('if the previous route is %j, the back button leads to %j', (previousRoute, backRoute) => {
  openBook({ 1: 'One' })
  SessionStorageJson.set('previousRoute', previousRoute)
  expect(store.getters['PublicationStore/getPreviousRoute']).toEqual(backRoute)
})

test('the word offsets of a paragraph are deleted when the text is loaded again', async () => {
  const paragraph = { publicationId: 'book', paraId: 'para_1' }
  store.commit('PublicationStore/setWordsStableOffsets', { ...paragraph, wordsStableOffsets: [[0, 4]] })
  vi.spyOn(AssetsManager, 'initBookAssets').mockResolvedValueOnce(undefined)
  vi.spyOn(AssetsManager, 'readContentIndexes').mockResolvedValueOnce({})
  await store.dispatch('PublicationStore/initPublicationContent', paragraph)
  expect(store.getters['PublicationStore/getParaWordsStableOffsets']('book', 'para_1')).toBeNull()
})

test('if the metadata of a book cannot be read, readMeta fails with a network error', async () => {
  vi.spyOn(AssetsManager, 'readBookMetaFile').mockRejectedValueOnce(new Error('gone'))
  await expect(store.dispatch('PublicationStore/readMeta', 'book')).rejects.toMatchObject({
    message: 'gone',
    type: ErrorTypes.NETWORK_ERROR,
  })
})

test('a book whose update ends after the user has left it does not replace the metadata of the open book', async () => {
  store.commit('OpenParameterStore/changePublicationId', 'book')
  openBook({ 1: 'Word' })
  vi.spyOn(AssetsManager, 'readBookMetaFile').mockResolvedValueOnce({ fileName: 'closed', name: 'Thorns' })
  await store.dispatch('PublicationStore/updatePublicationRelatedStores', 'closed')
  expect(updatedNames).toEqual(['Thorns'])
  expect(store.getters['BookStore/getMeta']()?.id).toBe('book')
})

test.each([
  [{ outdatedData: 2, isContentDownloaded: true, isAudioDownloaded: false }, true, ['Roses']],
  [{ outdatedData: 2, isContentDownloaded: true, isAudioDownloaded: true }, false, []],
  [{ outdatedData: 0, isContentDownloaded: true, isAudioDownloaded: false }, false, []],
])('a downloaded book in the state %j is updated automatically: %s', async (view, isUpdated, names) => {
  vi.spyOn(AssetsManager, 'getPublicationTrackingItemView').mockResolvedValue(
    view as PublicationTrackingItemView,
  )
  vi.spyOn(AssetsManager, 'readBookMetaFile').mockResolvedValue({
    fileName: 'book',
    name: 'Roses',
    version: '1',
  })
  const update = vi.spyOn(AssetsManager, 'updatePublication').mockReset().mockResolvedValue(undefined)
  const result = await store.dispatch('PublicationStore/autoUpdateBook', 'book')
  expect(result.isUpdated()).toBe(isUpdated)
  expect(update.mock.calls).toEqual(isUpdated ? [['book', ['audio']]] : [])
  expect(updatedNames).toEqual(names)
})
