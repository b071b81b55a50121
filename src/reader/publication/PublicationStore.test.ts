import { beforeEach, describe, expect, test, vi } from 'vitest'
import { AssetsManager } from '@/assets/AssetsManager'
import type { PublicationTrackingItemView } from '@/assets/publication/PublicationTrackingItemView'
import { CompilationsStore } from '@/compilations/CompilationsStore'
import { Brands } from '@/core/constants/application/Brands'
import { ErrorTypes } from '@/core/constants/application/ErrorTypes'
import { createStoreForTest } from '@/core/createStoreForTest'
import type { RootStore } from '@/core/readerStore'
import { SessionStorageJson } from '@/core/storage/SessionStorageJson'
import { BookRecord } from '@/library/records/BookRecord'
import { PlaybackStore } from '@/reader/narration/PlaybackStore'
import { OpenParameterStore } from '@/reader/opening/OpenParameterStore'
import { BookStore } from '@/reader/publication/BookStore'
import { PublicationStore } from '@/reader/publication/PublicationStore'
import { deserialize, type InTextLocator, type InTextRangeLocator } from '@/reader/text/LocatorModel'

const range = (text: string) => deserialize(text) as InTextRangeLocator
const place = (text: string) => deserialize(text) as InTextLocator

const updated: unknown[] = []
const book = new BookRecord({ id: 'book', name: 'Roses', slug: 'roses', version: '1' })
let store: RootStore

/** Frames of "3.0.4" at 100-400 ms, "3.4.9" at 450-900 and "3.9.12" at 900-1300, then of "10.0.4". */
function wordTimes(): ArrayBuffer {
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

/** A book with the texts under the given paragraph numbers. */
function fillBook(texts: Record<number, string>): void {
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
    item.paragraph = `<p id="${item.id}">${texts[Number(item.paraNum)]}</p>`
    item.hasContent = true
  }
}

beforeEach(() => {
  document.body.innerHTML = ''
  updated.length = 0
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
        actualizeBook: async (_store, { meta }) => void updated.push(meta.name),
        updatePublicationSource: async () => {},
      },
    },
  })
})

describe('the narrated word', () => {
  beforeEach(() => {
    fillBook({ 3: 'Rose is red, now', 10: 'Word' })
    store.commit('BookStore/addPublicationAlignmentFromChunk', { alignmentChunk: wordTimes() })
  })

  test.each([
    ['3.4', 450, 400],
    ['3.5', 900, 900],
    ['3.99', 900, 1300],
    ['4.0', null, null],
  ])('of the place %s starts at %s and ends at %s', (text, start, end) => {
    expect(store.getters['PublicationStore/getTimeByLocator']('book', place(text))).toBe(start)
    expect(store.getters['PublicationStore/getEndTimeByLocator']('book', place(text))).toBe(end)
  })

  test.each([
    [0, '3.0.4'],
    [399, '3.0.4'],
    [400, '3.4.9'],
    [900, '3.9.12'],
    [5000, '3.9.12'],
  ])('at %i ms is %s', (ms, word) => {
    expect(store.getters['PublicationStore/getLocatorByTime']('book', 'para_3', ms)).toBe(word)
  })

  test.each([
    ['3.4', '3.0.4'],
    ['10.0', '3.9.12'],
    ['3.0', null],
    ['3.5', undefined],
    ['4.0', null],
  ])('before %s is %s', (text, word) => {
    expect(store.getters['PublicationStore/getPreviousLocator']('book', place(text))).toBe(word)
  })

  test('ends a paragraph', () => {
    const toEnd = store.getters['PublicationStore/getLocatorFromStartToParaEnd'](range('3.4.9'), 'book')
    expect(toEnd.serialize()).toBe('3.4.13')
    expect(
      ['3.0.12', '3.0.11', '3.0--10.4'].map((text) =>
        store.getters['PublicationStore/isLastAudioLocator'](range(text)),
      ),
    ).toEqual([true, false, true])
  })

  test('is cut out with its times', () => {
    const part = store.getters['PublicationStore/getAlignmentPartFromLocator']({
      locator: range('3.4.12'),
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

describe('a selection for a compilation', () => {
  const build = (text: string) =>
    store.dispatch('PublicationStore/buildCompilationSelectionFromLocator', {
      bookId: 'book',
      locator: range(text),
    })

  test('holds the text once escaped', async () => {
    fillBook({ 1: 'Ann &amp; <b>Bo</b><br>sing &lt;b>' })
    expect(await build('1.0.13')).toMatchObject({
      content: '<span class="itm-wrap">Ann &amp; Bo sing &lt;b&gt;</span>',
      wordsCount: 5,
      language: 'es',
      location: '1.0.13',
      alignment: [],
      publication: { id: 'book', locator: 'para_1', name: 'Roses' },
    })
    expect(await build('1.3.3')).toBeNull()
  })

  test('is one for each paragraph with text', async () => {
    fillBook({ 1: 'One two', 2: '', 3: 'Three four' })
    const selections = await build('1.3--3.5')
    expect(selections).toMatchObject([{ location: '1.3.6' }, { location: '3.0.5' }])
  })
})

test('a quote names its source', () => {
  fillBook({ 3: 'Rose is red' })
  document.body.innerHTML = '<p id="para_3" data-yrnid="b3"></p>'
  expect(
    store.getters['PublicationStore/getSelectedTextMetaBySelectionText'](range('3.4.6'), 'book', 'is'),
  ).toEqual({
    text: 'is',
    textLink: 'https://reader.test/roses/?uid=u1&paraId=para_3&selectionString=b3.4~b3.6',
    paragraphNumber: '3',
    publicationAuthor: 'Ann',
    publicationTitle: 'Roses',
  })
})

describe('with a compilation open', () => {
  beforeEach(async () => {
    fillBook({ 1: 'One' })
    await store.dispatch('PublicationStore/setStoreNameByPubType', 'Compilation')
  })

  test('its store answers', () => {
    expect(store.getters['PublicationStore/isCompilationOpen']).toBe(true)
    expect(store.getters['PublicationStore/getParagraphItems']).toEqual([])
    expect(store.getters['PublicationStore/getBookSeo']).toBeNull()
    expect(store.getters['PublicationStore/getPublicationStyleClassName']('c')).toContain('qor-book-styles')
  })

  test('a reset leaves books open and their content alone', async () => {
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
])('from %j the way back leads to %j', (stored, route) => {
  fillBook({ 1: 'One' })
  SessionStorageJson.set('previousRoute', stored)
  expect(store.getters['PublicationStore/getPreviousRoute']).toEqual(route)
})

test('word borders are forgotten when the text is loaded anew', async () => {
  const place = { publicationId: 'book', paraId: 'para_1' }
  store.commit('PublicationStore/setWordsStableOffsets', { ...place, wordsStableOffsets: [[0, 4]] })
  vi.spyOn(AssetsManager, 'initBookAssets').mockResolvedValueOnce(undefined)
  vi.spyOn(AssetsManager, 'readContentIndexes').mockResolvedValueOnce({})
  await store.dispatch('PublicationStore/initPublicationContent', place)
  expect(store.getters['PublicationStore/getParaWordsStableOffsets']('book', 'para_1')).toBeNull()
})

test('a meta that cannot be read is a matter of the network', async () => {
  vi.spyOn(AssetsManager, 'readBookMetaFile').mockRejectedValueOnce(new Error('gone'))
  await expect(store.dispatch('PublicationStore/readMeta', 'book')).rejects.toMatchObject({
    message: 'gone',
    type: ErrorTypes.NETWORK_ERROR,
  })
})

test.each([
  [{ outdatedData: 2, isContentDownloaded: true, isAudioDownloaded: false }, true, ['Roses']],
  [{ outdatedData: 2, isContentDownloaded: true, isAudioDownloaded: true }, false, []],
  [{ outdatedData: 0, isContentDownloaded: true, isAudioDownloaded: false }, false, []],
])('a downloaded book with %j updates itself: %s', async (view, isUpdated, actualized) => {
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
  expect(updated).toEqual(actualized)
})
