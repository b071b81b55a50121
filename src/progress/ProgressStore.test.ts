import { afterEach, beforeAll, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { ref } from 'vue'
import { createStoreForTest } from '@/core/createStoreForTest'
import { firstVisit } from '@/core/firstVisit'
import { UnifiedSettingService } from '@/core/settings/UnifiedSettingService'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'
import { getReadingDayKey } from '@/data/documents/getReadingDayKey'
import type { StoredProgressRange } from '@/data/documents/UserDocuments'
import { RequestService } from '@/data/RequestService'
import { RestClient } from '@/data/RestClient'
import { OnlineStatusMonitor } from '@/platform/OnlineStatusMonitor'
import type { ProgressData } from '@/progress/record/ReadingRecord'
import { ProgressStore } from '@/progress/ProgressStore'
import { loadRecordTools } from '@/progress/store/loadRecordTools'
import { deserialize, InTextLocator, RangeLocator } from '@/reader/text/LocatorModel'
import { createProgressRange } from '@/reader/tracking/ProgressRange'

const type = 'Book'
let bookCount = 0
let publicationId = ''
let publication = { publicationId, type }
/** The record of the current book in the fake "UserProgress" controller. */
let stored: ProgressData | undefined
const loadRecord = vi.fn(async () => stored)
const saveRecord = vi.fn(async (_sent: ProgressData): Promise<void> => undefined)
const setUserActivity = vi.fn(async () => undefined)

const createResponse = (data: unknown) => ({ ok: true, status: 200, statusText: 'OK', data })

async function handleRequest(_method: string, _controller: string, action: string, data: unknown) {
  if (action === 'libraryProgress') return createResponse({ progressSummary: {} })
  if (action === 'getProgress') return createResponse(await loadRecord())
  const { progressData } = data as { progressData: ProgressData }
  await saveRecord(progressData)
  stored = { ...progressData, _rev: `${parseInt(stored?._rev ?? '0') + 1}-a`, modifiedAt: Date.now() }
  const readWords = stored.ranges?.reduce((sum, { wordsCount }) => sum + wordsCount, 0)
  return createResponse([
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

let isPreview = false
const userId = ref('ann')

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
        isPreviewMode: () => isPreview,
      },
    },
    PublicationStore: {
      getters: { isCompilationOpen: () => false, getMeta: () => () => ({ wordsCount: 100 }) as never },
    },
    UserStore: { getters: { getUserId: () => userId.value, isGuestUser: () => isGuest } },
  })

type Store = ReturnType<typeof createStore>

const showArea = (store: Store, area: string, isLayoutChange = false) =>
  store.dispatch('ProgressStore/updateReadingArea', {
    ...publication,
    readingArea: deserialize(area) as RangeLocator,
    isLayoutChange,
  })
const saveImmediately = (store: Store) =>
  store.dispatch('ProgressStore/saveUserActivity', { ...publication, isUrgent: true })

const readParagraph = (store: Store, paragraph: number) => {
  const position = new InTextLocator(paragraph, 50)
  const newRange = createProgressRange(new InTextLocator(paragraph, 0), position, 'audio')
  return store.dispatch('ProgressStore/updateUserActivityTracker', {
    ...publication,
    tracker: { position },
    newRange,
    wordsCount: 10,
  })
}

const openBook = (store: Store) =>
  store.dispatch('ProgressStore/loadPreviousReadingPosition', { publicationId, publicationType: type })

const listParagraphs = ({ ranges = [] }: ProgressData = {}) => ranges.map(({ range }) => parseInt(range))

beforeAll(loadRecordTools)
beforeEach(() => {
  // Each test needs a new book, because `progressStorage` remembers the books of earlier tests.
  bookCount += 1
  publicationId = `book-${bookCount}`
  publication = { publicationId, type }
  stored = undefined
  isPreview = false
  loadRecord.mockReset().mockImplementation(async () => stored)
  saveRecord.mockReset().mockResolvedValue(undefined)
  vi.spyOn(RequestService, 'request').mockImplementation(handleRequest as typeof RequestService.request)
})
afterEach(() => {
  vi.restoreAllMocks()
  localStorage.clear()
})

test('the reading area of a preview is not saved as the position in the book', async () => {
  isPreview = true
  const store = createStore()
  const onSave = vi.fn()
  store.subscribeAction({ before: ({ type: name }) => name.endsWith('saveUserActivity') && onSave() })
  await showArea(store, '5.0--8.20')
  expect(store.getters['ProgressStore/getReadingArea']?.serialize()).toBe('5.0--8.20')
  expect(onSave).not.toHaveBeenCalled()
})

test.each([
  ['12.40--14.3', '13.7', '20.5', { openLocator: '12.40.41', requiredLocator: '13.7.8' }],
  ['12.40--14.3', '14.3', '20.5', { openLocator: '12.40.41', requiredLocator: '' }],
  ['', '18.0', '20.5', { openLocator: '20.5.6', requiredLocator: '' }],
  ['', '', '', { openLocator: null, requiredLocator: '' }],
])(
  'a book with reading area "%s", audio locator "%s" and reading locator "%s" opens at %j',
  async (readingArea, audioCurrentLocator, readingCurrentLocator, locators) => {
    stored = { ranges: [], readingArea, audioCurrentLocator, readingCurrentLocator }
    expect(await openBook(createStore())).toMatchObject(locators)
  },
)

test('saving after a failed load keeps the stored progress', async () => {
  const store = createStore()
  stored = { ranges: [createRange(1), createRange(2)], _rev: '7-a', modifiedAt: 1 }
  loadRecord.mockRejectedValueOnce(new Error('busy'))
  await openBook(store)
  await store.dispatch('ProgressStore/stopLoadReadingPosition')
  await showArea(store, '3.0--4.9')
  expect(saveRecord.mock.lastCall?.[0]).toMatchObject({ _rev: '7-a', readingArea: '3.0--4.9' })
  expect(listParagraphs(stored)).toEqual([1, 2])
  expect(store.getters['ProgressStore/isReadParagraph'](type, publicationId, 'para_2')).toBe(true)
  expect(store.getters['ProgressStore/getPublicationProgress'](publicationId).readPercent).toBe(20)
})

test('on the first visit, books open without waiting for stored progress', async () => {
  firstVisit.begin()
  onTestFinished(firstVisit.end)
  loadRecord.mockReturnValue(new Promise(() => {}))
  // If the book waited for its record or for the timeout, it would never open.
  const wait = vi.spyOn(PromiseUtils, 'wait').mockReturnValue(new Promise(() => {}))
  const store = createStore(true)
  expect(await openBook(store)).toMatchObject({ openLocator: null })
  wait.mockRestore()
  void showArea(store, '1.0--4.9')
  void showArea(store, '5.0--8.20')
  store.commit('ProgressStore/leavePublication')
  expect(await openBook(store)).toMatchObject({ openLocator: '5.0.1' })
})

test('narration counts as read while only the book header is visible, but not after the book is closed', async () => {
  const store = createStore()
  await openBook(store)
  await readParagraph(store, 1)
  expect(listParagraphs(stored)).toEqual([1])
  store.commit('ProgressStore/leavePublication')
  await readParagraph(store, 2)
  expect(listParagraphs(stored)).toEqual([1])
})

test('paragraphs that are read during a save are saved after it, even if the book is closed', async () => {
  const store = createStore()
  await openBook(store)
  await store.dispatch('ProgressStore/stopLoadReadingPosition')
  await showArea(store, '1.0--9.9')
  const runningSave = PromiseUtils.createDeferred()
  saveRecord.mockReturnValueOnce(runningSave.promise)
  const saves = [readParagraph(store, 1)]
  await expect.poll(() => saveRecord).toHaveBeenCalledTimes(2)
  for (let paragraph = 2; paragraph <= 6; paragraph += 1) saves.push(readParagraph(store, paragraph))
  store.commit('ProgressStore/leavePublication')
  runningSave.resolve()
  await Promise.all(saves)
  expect(saveRecord).toHaveBeenCalledTimes(3)
  expect(listParagraphs(stored)).toEqual([1, 2, 3, 4, 5, 6])
  expect(stored?.studyItemWordsCountByDates).toEqual({ [getReadingDayKey(Date.now())]: { wordsCount: 60 } })
  expect(store.getters['ProgressStore/getPublicationProgress'](publicationId).readPercent).toBe(60)
})

test('a position that was not saved stays on the device, and is saved as soon as it is online again', async () => {
  const store = createStore()
  await openBook(store)
  await store.dispatch('ProgressStore/stopLoadReadingPosition')
  const response = { ok: false, status: 200, statusText: 'OK', data: null }
  vi.mocked(RequestService.request).mockResolvedValueOnce(response)
  await showArea(store, '1.0--9.9')
  expect(stored).toBeUndefined()
  const position = { readingArea: '1.0--9.9' }
  expect(UnifiedSettingService.getSetting('ReadingProgress', publicationId)).toMatchObject(position)
  OnlineStatusMonitor.setOnline()
  await expect.poll(() => stored).toMatchObject(position)
})

test('resetting the progress fails if the reset was not saved', async () => {
  const store = createStore()
  await openBook(store)
  vi.mocked(RequestService.request).mockResolvedValueOnce({ ...createResponse(null), ok: false })
  await expect(
    store.dispatch('ProgressStore/clearPublicationProgress', { bookId: publicationId, type }),
  ).rejects.toThrow('not reset')
})

test('after a reset, the progress is saved with the revision of the reset document', async () => {
  const store = createStore()
  await openBook(store)
  await readParagraph(store, 1)
  vi.mocked(RequestService.request).mockResolvedValueOnce(createResponse([{ rev: '9-reset' }, {}]))
  await store.dispatch('ProgressStore/clearPublicationProgress', { bookId: publicationId, type })
  await readParagraph(store, 2)
  expect(saveRecord.mock.lastCall?.[0]).toMatchObject({ _rev: '9-reset' })
})

test('the response to a save does not change the activity of a user who has signed in since', async () => {
  const store = createStore()
  await openBook(store)
  setUserActivity.mockClear()
  saveRecord.mockImplementationOnce(async () => void (userId.value = 'ben'))
  onTestFinished(() => void (userId.value = 'ann'))
  await readParagraph(store, 1)
  expect(listParagraphs(stored)).toEqual([1])
  expect(setUserActivity).not.toHaveBeenCalled()
})

test('a reading record that loads after another user has signed in is not mixed with theirs', async () => {
  const store = createStore()
  loadRecord.mockImplementationOnce(async () => {
    userId.value = 'ben'
    return { ranges: [createRange(1)], _rev: '1-a' }
  })
  onTestFinished(() => void (userId.value = 'ann'))
  await openBook(store)
  expect(store.getters['ProgressStore/isReadParagraph'](type, publicationId, 'para_1')).toBe(false)
})

test('a large reading record is saved at most once a minute, unless the save is urgent', async () => {
  const store = createStore()
  stored = { ranges: Array.from({ length: 400 }, (_none, index) => createRange(index + 200)) }
  await openBook(store)
  await store.dispatch('ProgressStore/stopLoadReadingPosition')
  await showArea(store, '1.0--9.9')
  for (let paragraph = 1; paragraph <= 100; paragraph += 1) await readParagraph(store, paragraph)
  expect(saveRecord).toHaveBeenCalledTimes(1)
  await store.dispatch('ProgressStore/saveUserActivity', { ...publication, isUrgent: true })
  expect(stored?.ranges).toHaveLength(500)
})

test('a large reading record is saved once a minute while the user reads for 5 minutes', async () => {
  const store = createStore()
  stored = { ranges: Array.from({ length: 400 }, (_none, index) => createRange(index + 200)) }
  await openBook(store)
  await store.dispatch('ProgressStore/stopLoadReadingPosition')
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  await showArea(store, '1.0--9.9')
  for (let paragraph = 1; paragraph <= 30; paragraph += 1) {
    await vi.advanceTimersByTimeAsync(10_000)
    await readParagraph(store, paragraph)
  }
  expect(saveRecord).toHaveBeenCalledTimes(6)
})

const remoteRecord = { readingArea: '12.0--13.9', audioCurrentLocator: '12.4', _rev: '5-a', modifiedAt: 2000 }

function mockRemoteRecord(record: ProgressData): void {
  const response = Promise.resolve({ data: record })
  vi.spyOn(RestClient, 'createRequestParams').mockResolvedValue({} as never)
  vi.spyOn(RestClient, 'sendReq').mockReturnValue(Object.assign(response, { cancel() {} }) as never)
}

test.each([
  [{}, {}, true],
  [{ _rev: '5-a' }, {}, false],
  [{ readingArea: '12.0--12.9' }, {}, false],
  [{ modifiedAt: undefined }, {}, false],
  [{ modifiedAt: 3000 }, {}, false],
  [{}, { readingArea: '' }, false],
])(
  'with local record %o and remote record %o, the remote position is adopted: %s',
  async (local, remote, hasRemoteUpdate) => {
    const store = createStore()
    stored = { ranges: [], readingArea: '10.0--11.9', _rev: '4-b', modifiedAt: 1000, ...local }
    mockRemoteRecord({ ...remoteRecord, ...remote })
    await openBook(store)
    await showArea(store, '10.0--11.9')
    // If the position at which the book was opened were saved, it would count as the newest one.
    expect(saveRecord).not.toHaveBeenCalled()
    expect(await store.dispatch('ProgressStore/loadReadingPosition')).toEqual({
      hasRemoteUpdate,
      paraId: hasRemoteUpdate ? '12.0--13.9' : '',
      requiredLocator: hasRemoteUpdate ? '12.4.5' : '',
    })
    expect(stored.readingArea).toBe(hasRemoteUpdate ? '12.0--13.9' : '10.0--11.9')
  },
)

test.each([
  ['no local position', {}],
  ['older local position', { readingArea: '10.0--11.9', modifiedAt: 1000 }],
])(
  'if the reading record loads only after the book has opened, the newer position from another device is used: %s',
  async (_title, localPosition) => {
    await UnifiedSettingService.setSetting('ReadingProgress', publicationId, localPosition)
    const store = createStore()
    mockRemoteRecord(remoteRecord)
    const pending = PromiseUtils.createDeferred<ProgressData>()
    loadRecord.mockReturnValueOnce(pending.promise)
    await openBook(store)
    await showArea(store, '10.0--11.9')
    // In the meantime, the record of the other device has been replicated to this one.
    stored = { ranges: [], ...remoteRecord }
    pending.resolve(stored)
    expect(await store.dispatch('ProgressStore/loadReadingPosition')).toMatchObject({ hasRemoteUpdate: true })
    expect(stored.readingArea).toBe('12.0--13.9')
  },
)

test('a reopened book moves to a newer remote position even if its last save failed', async () => {
  const store = createStore()
  stored = { ranges: [], readingArea: '10.0--11.9', _rev: '4-b', modifiedAt: 1000 }
  await openBook(store)
  await store.dispatch('ProgressStore/stopLoadReadingPosition')
  saveRecord.mockRejectedValueOnce(new Error('busy'))
  await readParagraph(store, 10)
  store.commit('ProgressStore/leavePublication')
  mockRemoteRecord(remoteRecord)
  await openBook(store)
  await showArea(store, '10.0--11.9')
  expect(await store.dispatch('ProgressStore/loadReadingPosition')).toMatchObject({ hasRemoteUpdate: true })
})

test('a page that was only left open does not overwrite a newer position from another device', async () => {
  const store = createStore()
  stored = { ranges: [], readingArea: '10.0--11.9', _rev: '4-b', modifiedAt: 1000 }
  await openBook(store)
  await store.dispatch('ProgressStore/stopLoadReadingPosition')
  await showArea(store, '10.0--11.9')
  await saveImmediately(store)
  stored = { ranges: [], ...remoteRecord }
  await saveImmediately(store)
  await store.dispatch('ProgressStore/refreshRecords')
  await showArea(store, '10.0--12.5')
  await saveImmediately(store)
  expect(stored.readingArea).toBe('12.0--13.9')

  await showArea(store, '11.0--12.9')
  expect(stored.readingArea).toBe('11.0--12.9')
})

test.each([
  ['larger screen', '10.0--12.5', false],
  ['larger font', '9.60--10.20', true],
])(
  'opening a book with a %s does not count as moving to a new position',
  async (_title, area, isLayoutChange) => {
    const store = createStore()
    stored = { ranges: [], readingArea: '10.0--11.9', _rev: '4-b', modifiedAt: 1000 }
    await openBook(store)
    await store.dispatch('ProgressStore/stopLoadReadingPosition')
    await showArea(store, area, isLayoutChange)
    expect(store.getters['ProgressStore/getReadingArea']?.serialize()).toBe(area)
    await readParagraph(store, 10)
    expect(stored).toMatchObject({ readingArea: isLayoutChange ? '10.0--11.9' : area, placeAt: 1000 })
    await showArea(store, '13.0--14.9')
    expect(stored.placeAt).toBeGreaterThan(1000)
  },
)

test('opening a book at its beginning on a new device does not replace the position from another device', async () => {
  const store = createStore()
  await openBook(store)
  await showArea(store, '1.0--3.9')
  await readParagraph(store, 1)
  expect(stored).toMatchObject({ readingArea: '1.0--3.9', placeAt: 0 })
  stored = { ranges: [], ...remoteRecord }
  await store.dispatch('ProgressStore/refreshRecords')
  await readParagraph(store, 2)
  expect(stored).toMatchObject({ readingArea: '12.0--13.9', placeAt: 2000 })
})

test('scrolling after a sign-in makes the position on this device the newest one', async () => {
  const store = createStore()
  await openBook(store)
  await showArea(store, '3.0--4.9')
  const area = store.getters['ProgressStore/getReadingArea']
  store.commit('ProgressStore/resetStore')
  // The `ReadingArea` component does this after `resetStore`.
  store.commit('ProgressStore/setReadingArea', area)
  stored = { ranges: [], ...remoteRecord }
  await showArea(store, '5.0--6.9')
  await store.dispatch('ProgressStore/refreshRecords')
  await saveImmediately(store)
  expect(stored.readingArea).toBe('5.0--6.9')
})

test('the position in a book is saved even if the previous book was still loading when it opened', async () => {
  const store = createStore()
  await store.dispatch('ProgressStore/loadPreviousReadingPosition', {
    publicationId: 'previous book',
    publicationType: type,
  })
  await openBook(store)
  await store.dispatch('ProgressStore/loadReadingPosition')
  await showArea(store, '5.0--6.9')
  expect(stored?.readingArea).toBe('5.0--6.9')
})

test('a remote position that arrives after the user has scrolled is ignored', async () => {
  const store = createStore()
  stored = { ranges: [], readingArea: '10.0--11.9', _rev: '4-b', modifiedAt: 1000 }
  const pending = PromiseUtils.createDeferred<unknown>()
  vi.spyOn(RestClient, 'createRequestParams').mockResolvedValue({} as never)
  const sendRequest = vi
    .spyOn(RestClient, 'sendReq')
    .mockReturnValue(Object.assign(pending.promise, { cancel() {} }) as never)
  await openBook(store)
  const lookup = store.dispatch('ProgressStore/loadReadingPosition')
  await expect.poll(() => sendRequest).toHaveBeenCalledOnce()
  await store.dispatch('ProgressStore/stopLoadReadingPosition')
  await showArea(store, '20.0--21.9')
  pending.resolve({ data: remoteRecord })
  expect(await lookup).toMatchObject({ hasRemoteUpdate: false })
  expect(stored.readingArea).toBe('20.0--21.9')
})

test('a book opens at the local position if that is newer than the stored record', async () => {
  const now = Date.now()
  stored = { ranges: [createRange(1)], readingArea: '2.0--3.9', _rev: '1-a', modifiedAt: now }
  await UnifiedSettingService.setSetting('ReadingProgress', publicationId, {
    readingArea: '5.0--6.9',
    modifiedAt: now + 1,
  })
  expect(await openBook(createStore())).toMatchObject({ openLocator: '5.0.1' })
})

test('a book opens at the local position if its stored record takes too long to load', async () => {
  const store = createStore()
  await UnifiedSettingService.setSetting('ReadingProgress', publicationId, { readingArea: '5.0--6.9' })
  const pending = PromiseUtils.createDeferred<ProgressData>()
  loadRecord.mockReturnValueOnce(pending.promise)
  expect(await openBook(store)).toMatchObject({ openLocator: '5.0.1' })
  pending.resolve({ ranges: [createRange(1)], readingArea: '2.0--3.9', _rev: '1-a' })
  await expect
    .poll(() => store.getters['ProgressStore/isReadParagraph'](type, publicationId, 'para_1'))
    .toBe(true)
  expect(store.getters['ProgressStore/getCurrentReadingPosition'](publication).readingArea?.serialize()).toBe(
    '5.0--6.9',
  )
})

test('words read before 04:00 count for the previous day', async () => {
  const store = createStore()
  stored = { ranges: [], studyItemWordsCountByDates: { '24.03.01': { wordsCount: 7 } } }
  await openBook(store)
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2024, 2, 2, 2, 30) })
  expect(store.getters['ProgressStore/getTodayReadWords'](publication)).toBe(7)
  vi.useRealTimers()
})
