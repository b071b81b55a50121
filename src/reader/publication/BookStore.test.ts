import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { AssetsManager } from '@/assets/AssetsManager'
import type { ContentIndexFile } from '@/assets/PublicationFiles'
import { ErrorTypes } from '@/core/constants/application/ErrorTypes'
import { createStoreForTest } from '@/core/createStoreForTest'
import type { RootStore } from '@/core/readerStore'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'
import { RestClient } from '@/data/RestClient'
import { OpenParameterStore } from '@/reader/opening/OpenParameterStore'
import { BookStore } from '@/reader/publication/BookStore'
import { ContentRequestFactory } from '@/reader/publication/ContentRequest'
import { BookScrollEvents } from '@/reader/publication/events/BookScrollEvents'
import type { ParagraphRange } from '@/reader/publication/ParagraphRange'
import { deserialize, type InTextRangeLocator, type PublicationLocator } from '@/reader/text/LocatorModel'

const encoder = new TextEncoder()
const parseRange = (text: string) => deserialize(text) as InTextRangeLocator
const serialize = (locator: PublicationLocator) => locator.serialize()

/** Creates the index and the text file of a book. Paragraphs are numbered from 1, without the numbers in `missing`. */
function createBookFiles(texts: string[], missing: number[] = []) {
  const numbers = Array.from({ length: texts.length + missing.length }, (_, index) => index + 1)
  const ids = numbers.filter((number) => !missing.includes(number)).map((number) => `para_${number}`)
  const markup = texts.map((text, index) => text && `<p id="${ids[index]}" data-ww="">${text}</p>`)
  const parts = markup.map((paragraph) => encoder.encode(paragraph))
  const index: ContentIndexFile = {}
  let start = 0
  parts.forEach(({ length }, position) => {
    const id = ids[position]!
    index[id] = {
      id,
      index: position,
      start,
      offset: length,
      paraNum: position + 1,
      words: texts[position] ? 1 : 0,
    }
    start += length
  })
  return { index, content: encoder.encode(markup.join('')).buffer }
}

let store: RootStore

function openBook({ index, content }: ReturnType<typeof createBookFiles>): Promise<void> {
  vi.spyOn(AssetsManager, 'readContentIndexes').mockResolvedValue(index)
  vi.spyOn(AssetsManager, 'bookContentByChunk').mockImplementation(async (_id, { start, end }) =>
    content.slice(start, end),
  )
  return store.dispatch('BookStore/initPublicationContent', { publicationId: 'book' })
}

/** Limits the book to the paragraphs of a preview. With null, the whole book is shown. */
const setPreviewRange = (paraRange: ParagraphRange | null) =>
  store.commit('OpenParameterStore/setOpenParameters', { paraRange })

const loadText = (paraId: string, from: number, to: number) =>
  store.dispatch('BookStore/getContentByContentRequest', {
    bookId: 'book',
    paraId,
    directionRange: { from, to },
  })

const getLoadedIds = () =>
  store.getters['BookStore/getParagraphItems'].filter(({ hasContent }) => hasContent).map(({ id }) => id)

beforeEach(() => {
  vi.spyOn(AssetsManager, 'initBookAssets').mockResolvedValue(undefined)
  store = createStoreForTest({ BookStore, OpenParameterStore })
  setPreviewRange(null)
})
afterEach(() => {
  vi.restoreAllMocks()
})

describe('loading text', () => {
  test('consecutive paragraphs are loaded with one request', async () => {
    await openBook(createBookFiles(['a', 'ü', '🐙', 'd', 'e', 'f']))
    await loadText('para_3', 0, 1)
    expect(getLoadedIds()).toEqual(['para_3'])
    await loadText('3.0.1', -2, 3)
    expect(getLoadedIds()).toEqual(['para_1', 'para_2', 'para_3', 'para_4', 'para_5'])
    expect(AssetsManager.bookContentByChunk).toHaveBeenCalledTimes(3)
    await loadText('para_2', -5, 2)
    expect(AssetsManager.bookContentByChunk).toHaveBeenCalledTimes(3)
    const text = (paraId: string) => store.getters['BookStore/getParaTextByParaId']('book', paraId)
    expect(['para_2', 'para_3'].map(text)).toEqual(['ü', '🐙'])
  })

  test.each([
    ['para_2', 'para_3'],
    ['para_99', 'para_4'],
    ['', 'para_1'],
  ])('if there is no paragraph %j, the text of %s is loaded instead', async (position, paraId) => {
    await openBook(createBookFiles(['a', 'c', 'd'], [2]))
    await loadText(position, 0, 1)
    expect(getLoadedIds()).toEqual([paraId])
  })

  test('the text of many paragraphs is complete after one request', async () => {
    const texts = Array.from({ length: 250 }, (_, index) => `ü${index}`)
    await openBook(createBookFiles(texts))
    await loadText('para_1', 0, texts.length)
    expect(AssetsManager.bookContentByChunk).toHaveBeenCalledTimes(1)
    const loadedTexts = getLoadedIds().map((id) => store.getters['BookStore/getParaTextByParaId']('book', id))
    expect(loadedTexts).toEqual(texts)
  })

  test('loading text in an empty book does nothing', async () => {
    await openBook(createBookFiles([]))
    await loadText('para_5', 0, 1)
    expect(AssetsManager.bookContentByChunk).not.toHaveBeenCalled()
  })

  test('loading text at an invalid position fails', async () => {
    await openBook(createBookFiles(['a']))
    await expect(loadText('x"]', 0, 1)).rejects.toThrow('does not match')
    expect(AssetsManager.bookContentByChunk).not.toHaveBeenCalled()
  })

  test('empty paragraphs are loaded without a request', async () => {
    await openBook(createBookFiles(['a', '', '']))
    await loadText('para_3', -1, 1)
    expect(AssetsManager.bookContentByChunk).not.toHaveBeenCalled()
    expect(store.getters['BookStore/getPublicationParaMeta']('para_3')).toMatchObject({
      paragraph: '',
      isLast: true,
    })
  })

  test('if the end of a text response is missing, its complete paragraphs are stored', async () => {
    await openBook(createBookFiles(['abc', 'def']))
    vi.mocked(AssetsManager.bookContentByChunk).mockImplementation(
      async () => encoder.encode('<p>abc</p>'.padEnd(36)).buffer,
    )
    const error = await loadText('para_1', 0, 2).catch((reason: Error & { type: string }) => reason)
    expect(error).toMatchObject({
      type: BookScrollEvents.ERROR_EMPTY_CONTENT,
      message: 'Get unexpected empty paragraph para_2, in book book read by range [33,33]',
    })
    expect(getLoadedIds()).toEqual(['para_1'])
  })

  test('a preview contains only the paragraphs of its excerpt, not the rest of the book', async () => {
    setPreviewRange({ start: 'para_2', end: 'para_4' })
    await openBook(createBookFiles(['a', 'b', 'c', 'd']))
    const items = store.getters['BookStore/getParagraphItems']
    expect(items.map(({ id, index }) => [id, index])).toEqual([
      ['para_2', 0],
      ['para_3', 1],
    ])
  })
})

test('the markup of a book cannot run scripts or load files', async () => {
  await openBook(
    createBookFiles([
      'Hi<img src="x" onerror="window.hasRun = true"><a epub:type="noteref" href="#n" data-meta></a> ' +
        '<span data-wi="0">you</span>',
    ]),
  )
  await loadText('para_1', 0, 1)
  const { paragraph } = store.getters['BookStore/getPublicationParaMeta']('para_1')!
  expect(paragraph).toMatch(
    /^<p id="para_1" data-ww="">Hi<img src="x"><a .*epub:type="noteref".*<\/a> you<\/p>$/,
  )
  expect(store.getters['BookStore/getParaTextByParaId']('book', 'para_1')).toBe('Hi  you')
  await new Promise((resolve) => requestAnimationFrame(resolve))
  expect('hasRun' in window).toBe(false)
  expect(performance.getEntriesByType('resource').filter(({ name }) => name.endsWith('/x'))).toEqual([])
})

describe('plain text', () => {
  beforeEach(async () => {
    const note = '</p><aside id="note_7">A footnote</aside><p hidden>'
    await openBook(
      createBookFiles(
        [`Rose<br>is red<span class="dSpc"></span>now${note}`, 'Eight', 'One two'],
        [1, 2, 3, 4, 5, 6],
      ),
    )
    await loadText('para_7', 0, 3)
  })

  test('the plain text of a paragraph does not include a footnote that follows it', () => {
    expect(store.getters['BookStore/getParaTextByParaId']('book', 'para_7')).toBe('Rose\nis red now')
  })

  test('the plain text of a selection can include several paragraphs', () => {
    const selected = parseRange('7.4--9.3')
    const parts = store.getters['BookStore/getTextSelectionForParaRange'](selected)
    expect(parts.map(serialize)).toEqual(['7.4.12', '8.0.5', '9.0.3'])
    expect(store.getters['BookStore/getTextByRangeLocator'](selected)).toBe('is red now\n\nEight\n\nOne')
    expect(store.getters['BookStore/getTextWithContextByLocators'](selected)).toEqual({
      text: 'is red now\n\nEight\n\nOne',
    })
  })

  test.each([
    ['7.6.9', { prevText: 'Rose\nis', text: 'red', nextText: 'now' }],
    ['7.9.12', { prevText: 'Rose\nis red', text: 'now', nextText: '' }],
    ['7.0.4', { prevText: '', text: 'Rose', nextText: 'is red now' }],
  ])('the plain text of the selection %s is returned with the words around it', (locator, text) => {
    expect(store.getters['BookStore/getTextWithContextByLocators'](parseRange(locator))).toEqual(text)
  })
})

describe('index of paragraphs', () => {
  test('after compactStore has removed paragraphs, the remaining ones are still found', async () => {
    await openBook(createBookFiles(['a', 'b', 'c', 'd', 'e']))
    await store.dispatch('BookStore/compactStore', { contentStatIndex: 0, contentEndIndex: 4 })
    expect(store.getters['BookStore/isCompactData']).toBe(true)
    expect(store.getters['BookStore/getParaIdFromStartToEnd']('para_1', 'para_9')).toEqual([
      'para_2',
      'para_3',
      'para_4',
    ])
    expect(store.getters['BookStore/getNextParaId']('para_3')).toBe('para_4')
    const { startLocator, endLocator } = parseRange('2.0--4.0')
    expect(store.getters['BookStore/getMiddleParaIdNum'](startLocator, endLocator)).toBe(3)
    expect(store.getters['BookStore/getPublicationParaMeta']('para_1')).toBeNull()
  })

  test('a paragraph id such as "constructor" does not find an inherited property', async () => {
    await openBook(createBookFiles(['a']))
    expect(store.getters['BookStore/getPublicationParaMeta']('constructor')).toBeNull()
    expect(store.getters['BookStore/isElementVoiced']('book', 'toString')).toBe(false)
  })

  test('the chapter of a paragraph is found in the table of contents', async () => {
    const toc = [
      { id: 'para_2', text: 'One' },
      { id: 'para_9', text: 'Two' },
    ]
    store.commit('BookStore/setMetaById', { bookId: 'book', meta: { fileName: 'book', toc } })
    const chapters = ['para_1', 'para_8', 'para_10'].map((id) =>
      store.getters['BookStore/getChapterNameByParaId']('book', id),
    )
    expect(chapters).toEqual(['', 'One', 'Two'])
  })
})

describe('narration data', () => {
  /** The word times of 9 paragraphs, each with one word of 4 characters from 100 to 400 ms. */
  const alignment = new DataView(new ArrayBuffer(14 * 9))
  for (let frame = 0; frame < 9; frame++) {
    alignment.setInt16(frame * 14, frame + 1)
    alignment.setInt16(frame * 14 + 4, 4)
    alignment.setInt32(frame * 14 + 6, 100)
    alignment.setInt32(frame * 14 + 10, 400)
  }
  const offsetMap = Array.from({ length: 9 }, (_, index): { id: string; offset: [number, number] } => ({
    id: `para_${index + 1}`,
    offset: [index * 14, 14],
  }))

  beforeEach(async () => {
    vi.spyOn(AssetsManager, 'readAlignmentIndex').mockResolvedValue(offsetMap)
    vi.spyOn(AssetsManager, 'getRealFileName').mockImplementation(async (_id, name) => name)
    vi.spyOn(AssetsManager, 'readerPauseMapFile').mockResolvedValue({ para_2: { pause: 1.5 } })
    vi.spyOn(AssetsManager, 'bookAlignmentByChunk').mockImplementation(async (_id, { start, end }) =>
      alignment.buffer.slice(start, end),
    )
    await openBook(createBookFiles(Array(9).fill('Word')))
  })

  const loadNarration = () => store.dispatch('BookStore/initPublicationAudio', { publicationId: 'book' })

  test('the word times around a paragraph are loaded', async () => {
    await loadNarration()
    const request = ContentRequestFactory.topBottomContentRequest('book', 'para_6', 3, false)
    await store.dispatch('BookStore/getBookAlignmentByContentRequest', request)
    const loadedParagraphs = Object.keys(store.getters['BookStore/getAlignment'])
    expect(loadedParagraphs).toEqual([2, 3, 4, 5, 6, 7, 8].map((number) => `para_${number}`))
    expect(store.getters['BookStore/getParagraphAlignment']('book', 'para_6')).toEqual([
      [[100, 400]],
      ['6.0.4'],
    ])
    expect(store.getters['BookStore/getPauseMsByParaId']('para_2')).toBe(1500)
    expect(store.getters['BookStore/isAudioReady']()).toBe(true)
  })

  test('no word times are stored from an incomplete response', async () => {
    await loadNarration()
    vi.mocked(AssetsManager.bookAlignmentByChunk).mockResolvedValue(alignment.buffer.slice(0, 20))
    const request = ContentRequestFactory.bottomContentRequest('book', 'para_1', 2, true)
    await expect(store.dispatch('BookStore/getBookAlignmentByContentRequest', request)).rejects.toMatchObject(
      {
        type: ErrorTypes.EMPTY_DATA,
      },
    )
    expect(store.getters['BookStore/getAlignment']).toEqual({})
  })

  test('word times of a closed book that arrive late are not used for the open book', async () => {
    await loadNarration()
    const delayed = PromiseUtils.createDeferred<ArrayBuffer>()
    vi.mocked(AssetsManager.bookAlignmentByChunk).mockReturnValueOnce(delayed.promise)
    const request = ContentRequestFactory.bottomContentRequest('book', 'para_1', 2, true)
    const loading = store.dispatch('BookStore/getBookAlignmentByContentRequest', request)
    await loadNarration()
    delayed.resolve(alignment.buffer)
    await loading
    expect(store.getters['BookStore/getAlignment']).toEqual({})
  })

  test('the narration of a preview contains only the paragraphs of its excerpt', async () => {
    setPreviewRange({ start: 'para_5', end: 'para_9' })
    await loadNarration()
    expect(Object.keys(store.getters['BookStore/getAudioLinks']())).toEqual(
      [5, 6, 7, 8].map((n) => `para_${n}`),
    )
  })

  test('the narration is not ready if an audio file is missing', async () => {
    const missing = Object.assign(new Error('none'), { type: ErrorTypes.EMPTY_FILE_SOURCE })
    vi.mocked(AssetsManager.readerPauseMapFile).mockRejectedValue(missing)
    vi.mocked(AssetsManager.getRealFileName).mockResolvedValueOnce('')
    await loadNarration()
    expect(store.getters['BookStore/hasPauseMap']).toBe(0)
    expect(store.getters['BookStore/isAudioReady']()).toBe(false)
    expect(store.getters['BookStore/isElementVoiced']('book', 'para_1')).toBe(true)
  })
})

test('responses that arrive late do not replace the data of a book that was opened since', async () => {
  const delayed = {
    meta: PromiseUtils.createDeferred<{ fileName: string }>(),
    index: PromiseUtils.createDeferred<ContentIndexFile>(),
    text: PromiseUtils.createDeferred<ArrayBuffer>(),
    seo: PromiseUtils.createDeferred<{ data: object }>(),
  }
  const bookA = createBookFiles(['A'])
  await openBook(bookA)
  vi.mocked(AssetsManager.bookContentByChunk).mockReturnValueOnce(delayed.text.promise)
  const textLoad = loadText('para_1', 0, 1)
  vi.mocked(AssetsManager.readContentIndexes).mockReturnValueOnce(delayed.index.promise)
  vi.spyOn(AssetsManager, 'readBookMetaFile').mockReturnValueOnce(delayed.meta.promise)
  const metaLoad = store.dispatch('BookStore/readMeta', 'a')
  const restRequest = vi.spyOn(RestClient, 'restRequest').mockReturnValueOnce(delayed.seo.promise as never)
  const seoLoad = store.dispatch('BookStore/fetchBookSeo', 'a')
  const indexLoad = store.dispatch('BookStore/initPublicationContent', { publicationId: 'a' })

  vi.mocked(AssetsManager.readBookMetaFile).mockResolvedValue({ fileName: 'b' })
  await store.dispatch('BookStore/readMeta', 'b')
  restRequest.mockResolvedValue({ data: null } as never)
  await store.dispatch('BookStore/fetchBookSeo', 'b')
  await openBook(createBookFiles(['B', 'B']))
  delayed.meta.resolve({ fileName: 'a' })
  delayed.index.resolve(bookA.index)
  delayed.text.resolve(bookA.content)
  delayed.seo.resolve({ data: { briefIntroduction: 'A' } })
  expect((await metaLoad)?.id).toBe('a')
  await Promise.all([indexLoad, textLoad, seoLoad])
  store.commit('BookStore/setMetaById', { bookId: 'guide', meta: { fileName: 'guide' } })

  expect(store.getters['BookStore/getMeta']()?.id).toBe('b')
  expect(store.getters['BookStore/getBookSeo']).toBeNull()
  expect(store.getters['BookStore/getParagraphItems'].map(({ paragraph }) => paragraph)).toEqual([
    undefined,
    undefined,
  ])
})
