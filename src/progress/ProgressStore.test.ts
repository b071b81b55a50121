import { afterEach, beforeAll, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { createStoreForTest } from '@/core/createStoreForTest'
import { firstVisit } from '@/core/firstVisit'
import { UnifiedSettingService } from '@/core/settings/UnifiedSettingService'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'
import { getWordsDay } from '@/data/documents/getWordsDay'
import type { StoredProgressRange } from '@/data/documents/UserDocuments'
import { RequestService } from '@/data/RequestService'
import { RestClient } from '@/data/RestClient'
import type { ProgressData } from '@/progress/record/ReadingRecord'
import { ProgressStore } from '@/progress/ProgressStore'
import { loadRecordTools } from '@/progress/store/loadRecordTools'
import { deserialize, InTextLocator, RangeLocator } from '@/reader/text/LocatorModel'
import { createProgressRange } from '@/reader/tracking/ProgressRange'

const type = 'Book'
let books = 0
let publicationId = ''
let publication = { publicationId, type }
/** What the device has stored of the book. */
let stored: ProgressData | undefined
const read = vi.fn(async () => stored)
const write = vi.fn(async (_sent: ProgressData): Promise<void> => undefined)
const setUserActivity = vi.fn(async () => undefined)

const answer = (data: unknown) => ({ ok: true, status: 200, statusText: 'OK', data })

async function answerRequest(_method: string, _controller: string, action: string, data: unknown) {
  if (action === 'libraryProgress') return answer({ progressSummary: {} })
  if (action === 'getProgress') return answer(await read())
  const { progressData } = data as { progressData: ProgressData }
  await write(progressData)
  stored = { ...progressData, _rev: `${parseInt(stored?._rev ?? '0') + 1}-a`, modifiedAt: Date.now() }
  const readWords = stored.ranges?.reduce((sum, { wordsCount }) => sum + wordsCount, 0)
  return answer([
    stored,
    { progressSummary: { [publicationId]: { readPercent: readWords } } },
    { activity: [], settings: {}, achievement: {} },
  ])
}

const createRange = (paragraph: number, date = new Date().toISOString()): StoredProgressRange => ({
  range: `${paragraph}.0.50`,
  type: 'audio',
  date,
  wordsCount: 10,
})

let isExcerpt = false

const createStore = (isGuest = false) =>
  createStoreForTest({
    ProgressStore,
    ActivityStore: { getters: { getUserActivity: () => () => [] }, actions: { setUserActivity } },
    BookStore: { getters: {} },
    ContextStore: {
      getters: { appModeGetter: () => 'reader', shouldNotTrackProgress: () => false, isOnline: () => true },
    },
    ManagePopupStore: { actions: { openSystemExceptionToaster: async () => undefined } },
    OpenParameterStore: {
      getters: {
        getPublicationId: () => publicationId,
        getPublicationType: () => type,
        isPreviewMode: () => isExcerpt,
      },
    },
    PublicationStore: {
      getters: { isCompilationOpen: () => false, getMeta: () => () => ({ wordsCount: 100 }) as never },
    },
    UserStore: { getters: { getUserId: () => 'ann', isGuestUser: () => isGuest } },
  })

type Store = ReturnType<typeof createStore>

const show = (store: Store, area: string, isSamePlace = false) =>
  store.dispatch('ProgressStore/updateReadingArea', {
    ...publication,
    readingArea: deserialize(area) as RangeLocator,
    isSamePlace,
  })
const leave = (store: Store) =>
  store.dispatch('ProgressStore/saveUserActivity', { ...publication, isUrgent: true })

const credit = (store: Store, paragraph: number) => {
  const position = new InTextLocator(paragraph, 50)
  const newRange = createProgressRange(new InTextLocator(paragraph, 0), position, 'audio')
  return store.dispatch('ProgressStore/updateUserActivityTracker', {
    ...publication,
    tracker: { position },
    newRange,
    wordsCount: 10,
  })
}

const open = (store: Store) =>
  store.dispatch('ProgressStore/loadPreviousReadingPosition', { publicationId, publicationType: type })

const listParagraphs = ({ ranges = [] }: ProgressData = {}) => ranges.map(({ range }) => parseInt(range))

beforeAll(loadRecordTools)
beforeEach(() => {
  books += 1
  publicationId = `book-${books}`
  publication = { publicationId, type }
  stored = undefined
  isExcerpt = false
  read.mockReset().mockImplementation(async () => stored)
  write.mockReset().mockResolvedValue(undefined)
  vi.spyOn(RequestService, 'request').mockImplementation(answerRequest as typeof RequestService.request)
})
afterEach(() => {
  vi.restoreAllMocks()
  localStorage.clear()
})

test('who hears an excerpt keeps his place in the book', async () => {
  isExcerpt = true
  const store = createStore()
  const saves = vi.fn()
  store.subscribeAction({ before: ({ type: name }) => name.endsWith('saveUserActivity') && saves() })
  await show(store, '5.0--8.20')
  expect(store.getters['ProgressStore/getReadingArea']?.serialize()).toBe('5.0--8.20')
  expect(saves).not.toHaveBeenCalled()
})

test.each([
  ['12.40--14.3', '13.7', '20.5', { openLocator: '12.40.41', requiredLocator: '13.7.8' }],
  ['12.40--14.3', '14.3', '20.5', { openLocator: '12.40.41', requiredLocator: '' }],
  ['', '18.0', '20.5', { openLocator: '20.5.6', requiredLocator: '' }],
  ['', '', '', { openLocator: null, requiredLocator: '' }],
])(
  'area %s, heard to %s, read to %s',
  async (readingArea, audioCurrentLocator, readingCurrentLocator, place) => {
    stored = { ranges: [], readingArea, audioCurrentLocator, readingCurrentLocator }
    expect(await open(createStore())).toMatchObject(place)
  },
)

test('a record that could not be read loses nothing', async () => {
  const store = createStore()
  stored = { ranges: [createRange(1), createRange(2)], _rev: '7-a', modifiedAt: 1 }
  read.mockRejectedValueOnce(new Error('busy'))
  await open(store)
  await store.dispatch('ProgressStore/stopLoadReadingPosition')
  await show(store, '3.0--4.9')
  expect(write.mock.lastCall?.[0]).toMatchObject({ _rev: '7-a', readingArea: '3.0--4.9' })
  expect(listParagraphs(stored)).toEqual([1, 2])
  expect(store.getters['ProgressStore/isReadParagraph'](type, publicationId, 'para_2')).toBe(true)
  expect(store.getters['ProgressStore/getPublicationProgress'](publicationId).readPercent).toBe(20)
})

test('a newcomer waits for no records, and finds his place when he comes back to his first book', async () => {
  firstVisit.begin()
  onTestFinished(firstVisit.end)
  read.mockReturnValue(new Promise(() => {}))
  const waiting = vi.spyOn(PromiseUtils, 'wait').mockReturnValue(new Promise(() => {}))
  const store = createStore(true)
  expect(await open(store)).toMatchObject({ openLocator: null })
  waiting.mockRestore()
  void show(store, '1.0--4.9')
  void show(store, '5.0--8.20')
  store.commit('ProgressStore/leavePublication')
  expect(await open(store)).toMatchObject({ openLocator: '5.0.1' })
})

test('what is heard at the cover of a book counts, and nothing after the book was left', async () => {
  const store = createStore()
  await open(store)
  await credit(store, 1)
  expect(listParagraphs(stored)).toEqual([1])
  store.commit('ProgressStore/leavePublication')
  await credit(store, 2)
  expect(listParagraphs(stored)).toEqual([1])
})

test('what is read while a save runs is saved after it, also by a reader who leaves', async () => {
  const store = createStore()
  await open(store)
  await store.dispatch('ProgressStore/stopLoadReadingPosition')
  await show(store, '1.0--9.9')
  const running = PromiseUtils.createDeferred()
  write.mockReturnValueOnce(running.promise)
  const saves = [credit(store, 1)]
  await expect.poll(() => write).toHaveBeenCalledTimes(2)
  for (let paragraph = 2; paragraph <= 6; paragraph += 1) saves.push(credit(store, paragraph))
  store.commit('ProgressStore/leavePublication')
  running.resolve()
  await Promise.all(saves)
  expect(write).toHaveBeenCalledTimes(3)
  expect(listParagraphs(stored)).toEqual([1, 2, 3, 4, 5, 6])
  expect(stored?.studyItemWordsCountByDates).toEqual({ [getWordsDay(Date.now())]: { wordsCount: 60 } })
  expect(store.getters['ProgressStore/getPublicationProgress'](publicationId).readPercent).toBe(60)
})

test('a long record goes once a minute, and at once when the reader pauses', async () => {
  const store = createStore()
  stored = { ranges: Array.from({ length: 400 }, (_none, index) => createRange(index + 200)) }
  await open(store)
  await store.dispatch('ProgressStore/stopLoadReadingPosition')
  await show(store, '1.0--9.9')
  for (let paragraph = 1; paragraph <= 100; paragraph += 1) await credit(store, paragraph)
  expect(write).toHaveBeenCalledTimes(1)
  await store.dispatch('ProgressStore/saveUserActivity', { ...publication, isUrgent: true })
  expect(stored?.ranges).toHaveLength(500)
})

const remoteRecord = { readingArea: '12.0--13.9', audioCurrentLocator: '12.4', _rev: '5-a', modifiedAt: 2000 }

function answerRemotely(record: ProgressData): void {
  const answered = Promise.resolve({ data: record })
  vi.spyOn(RestClient, 'createRequestParams').mockResolvedValue({} as never)
  vi.spyOn(RestClient, 'sendReq').mockReturnValue(Object.assign(answered, { cancel() {} }) as never)
}

test.each([
  [{}, {}, true],
  [{ _rev: '5-a' }, {}, false],
  [{ readingArea: '12.0--12.9' }, {}, false],
  [{ modifiedAt: undefined }, {}, false],
  [{ modifiedAt: 3000 }, {}, false],
  [{}, { readingArea: '' }, false],
])('the device has %o, the server %o: the reader follows %s', async (mine, remote, hasRemoteUpdate) => {
  const store = createStore()
  stored = { ranges: [], readingArea: '10.0--11.9', _rev: '4-b', modifiedAt: 1000, ...mine }
  answerRemotely({ ...remoteRecord, ...remote })
  await open(store)
  await show(store, '10.0--11.9')
  // A place that was only opened must not pass for the newest.
  expect(write).not.toHaveBeenCalled()
  expect(await store.dispatch('ProgressStore/loadReadingPosition')).toEqual({
    hasRemoteUpdate,
    paraId: hasRemoteUpdate ? '12.0--13.9' : '',
    requiredLocator: hasRemoteUpdate ? '12.4.5' : '',
  })
  expect(stored.readingArea).toBe(hasRemoteUpdate ? '12.0--13.9' : '10.0--11.9')
})

test.each([
  ['has never had the book', {}],
  ['keeps an older place', { readingArea: '10.0--11.9', modifiedAt: 1000 }],
])('a slow device that %s follows the one on which its reader went on', async (_device, kept) => {
  await UnifiedSettingService.setSetting('ReadingProgress', publicationId, kept)
  const store = createStore()
  answerRemotely(remoteRecord)
  const late = PromiseUtils.createDeferred<ProgressData>()
  read.mockReturnValueOnce(late.promise)
  await open(store)
  await show(store, '10.0--11.9')
  // By now the other device's record has come to this one.
  stored = { ranges: [], ...remoteRecord }
  late.resolve(stored)
  expect(await store.dispatch('ProgressStore/loadReadingPosition')).toMatchObject({ hasRemoteUpdate: true })
  expect(stored.readingArea).toBe('12.0--13.9')
})

test('who comes back to a book whose last save has not come through follows the device on which he went on', async () => {
  const store = createStore()
  stored = { ranges: [], readingArea: '10.0--11.9', _rev: '4-b', modifiedAt: 1000 }
  await open(store)
  await store.dispatch('ProgressStore/stopLoadReadingPosition')
  write.mockRejectedValueOnce(new Error('busy'))
  await credit(store, 10)
  store.commit('ProgressStore/leavePublication')
  answerRemotely(remoteRecord)
  await open(store)
  await show(store, '10.0--11.9')
  expect(await store.dispatch('ProgressStore/loadReadingPosition')).toMatchObject({ hasRemoteUpdate: true })
})

test('a page that was only left open does not take the reader back from where he is by now', async () => {
  const store = createStore()
  stored = { ranges: [], readingArea: '10.0--11.9', _rev: '4-b', modifiedAt: 1000 }
  await open(store)
  await store.dispatch('ProgressStore/stopLoadReadingPosition')
  await show(store, '10.0--11.9')
  await leave(store)
  stored = { ranges: [], ...remoteRecord }
  await leave(store)
  await store.dispatch('ProgressStore/refreshRecords')
  await show(store, '10.0--12.5')
  await leave(store)
  expect(stored.readingArea).toBe('12.0--13.9')

  await show(store, '11.0--12.9')
  expect(stored.readingArea).toBe('11.0--12.9')
})

test.each([
  ['sees more of it on a larger screen', '10.0--12.5', false],
  ['reads on in larger letters', '9.60--10.20', true],
])('who opens a book and only %s has no newer place than his other devices', async (_what, area, isSame) => {
  const store = createStore()
  stored = { ranges: [], readingArea: '10.0--11.9', _rev: '4-b', modifiedAt: 1000 }
  await open(store)
  await store.dispatch('ProgressStore/stopLoadReadingPosition')
  await show(store, area, isSame)
  expect(store.getters['ProgressStore/getReadingArea']?.serialize()).toBe(area)
  await credit(store, 10)
  expect(stored).toMatchObject({ readingArea: isSame ? '10.0--11.9' : area, placeAt: 1000 })
  await show(store, '13.0--14.9')
  expect(stored.placeAt).toBeGreaterThan(1000)
})

test('what a new device shows before it knows the place of its reader is no place of his', async () => {
  const store = createStore()
  await open(store)
  await show(store, '1.0--3.9')
  await credit(store, 1)
  expect(stored).toMatchObject({ readingArea: '1.0--3.9', placeAt: 0 })
  stored = { ranges: [], ...remoteRecord }
  await store.dispatch('ProgressStore/refreshRecords')
  await credit(store, 2)
  expect(stored).toMatchObject({ readingArea: '12.0--13.9', placeAt: 2000 })
})

test('who signs in while he reads, and scrolls once, has been here last', async () => {
  const store = createStore()
  await open(store)
  await show(store, '3.0--4.9')
  const area = store.getters['ProgressStore/getReadingArea']
  store.commit('ProgressStore/resetStore')
  // What the page does that goes on being shown.
  store.commit('ProgressStore/setReadingArea', area)
  stored = { ranges: [], ...remoteRecord }
  await show(store, '5.0--6.9')
  await store.dispatch('ProgressStore/refreshRecords')
  await leave(store)
  expect(stored.readingArea).toBe('5.0--6.9')
})

test('who has scrolled on stays where he is', async () => {
  const store = createStore()
  stored = { ranges: [], readingArea: '10.0--11.9', _rev: '4-b', modifiedAt: 1000 }
  const late = PromiseUtils.createDeferred<unknown>()
  vi.spyOn(RestClient, 'createRequestParams').mockResolvedValue({} as never)
  vi.spyOn(RestClient, 'sendReq').mockReturnValue(Object.assign(late.promise, { cancel() {} }) as never)
  await open(store)
  const lookUp = store.dispatch('ProgressStore/loadReadingPosition')
  await store.dispatch('ProgressStore/stopLoadReadingPosition')
  await show(store, '20.0--21.9')
  late.resolve({ data: remoteRecord })
  expect(await lookUp).toMatchObject({ hasRemoteUpdate: false })
  expect(stored.readingArea).toBe('20.0--21.9')
})

test('who closes the page before his place is saved comes back to it', async () => {
  const now = Date.now()
  stored = { ranges: [createRange(1)], readingArea: '2.0--3.9', _rev: '1-a', modifiedAt: now }
  await UnifiedSettingService.setSetting('ReadingProgress', publicationId, {
    readingArea: '5.0--6.9',
    modifiedAt: now + 1,
  })
  expect(await open(createStore())).toMatchObject({ openLocator: '5.0.1' })
})

test('a device that does not answer opens the book where it was left, and its record joins later', async () => {
  const store = createStore()
  await UnifiedSettingService.setSetting('ReadingProgress', publicationId, { readingArea: '5.0--6.9' })
  const late = PromiseUtils.createDeferred<ProgressData>()
  read.mockReturnValueOnce(late.promise)
  expect(await open(store)).toMatchObject({ openLocator: '5.0.1' })
  late.resolve({ ranges: [createRange(1)], readingArea: '2.0--3.9', _rev: '1-a' })
  await expect
    .poll(() => store.getters['ProgressStore/isReadParagraph'](type, publicationId, 'para_1'))
    .toBe(true)
  expect(store.getters['ProgressStore/getCurrentReadingPosition'](publication).readingArea?.serialize()).toBe(
    '5.0--6.9',
  )
})

test('the words of an early morning belong to the day before', async () => {
  const store = createStore()
  stored = { ranges: [], studyItemWordsCountByDates: { '24.03.01': { wordsCount: 7 } } }
  await open(store)
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2024, 2, 2, 2, 30) })
  expect(store.getters['ProgressStore/getTodayReadWords'](publication)).toBe(7)
  vi.useRealTimers()
})
