/*
 * Runs the methods of `UserProgress` against test databases, with a new context for each test or
 * table row. The tests follow a save through its three results (book, library and activity) and
 * check how repeated saves, resets and changed settings affect what is stored. Requests are built
 * by two helpers, so a test states only the word counts or paragraphs that matter to it.
 */
import { expect, test, vi } from 'vitest'
import { DateUtils } from '@/core/utilities/DateUtils'
import { UserProgress } from '@/data/controllers/UserProgress'
import { createDocumentContextForTest } from '@/data/controllers/createDocumentContextForTest'

/**
 * The methods can be taken off the object because none of them uses `this`.
 */
const { saveProgress, resetBookProgress, updateActivitySettings, getProgress, userActivity } = UserProgress
/**
 * Four hours are taken off first, so a run at 02:00 gets the date of the day before.
 */
const today = DateUtils.get().subtract(4, 'hour').format('YY.MM.DD')

/**
 * Builds a request whose single range holds all the words, with the same number repeated under
 * today's date. If `bookWords` is left out, the book has 1000 words, so 960 words are 96 percent.
 */
const createSaveRequest = (wordsCount: number, bookWords: number | undefined = 1000) => ({
  publicationId: 'b1',
  type: 'Book',
  progressData: {
    readingCurrentLocator: '3.0',
    audioCurrentLocator: '2.0',
    readingArea: '',
    ranges: [{ range: '1.0--3.0', type: 'reading', date: new Date().toISOString(), wordsCount }],
    studyItemWordsCountByDates: { [today]: { wordsCount } },
    userMovingHistory: [1],
  },
  summaryData: { userId: 'ann', wordsCount: bookWords },
})

test('a completed book stays completed when less of it counts as read', async () => {
  const context = createDocumentContextForTest()
  const [book, library, activity] = await saveProgress(createSaveRequest(960), context)
  const first = library.progressSummary.b1
  expect(book).toMatchObject({ _id: 'bookprogress-b1', type: 'bookprogress', readingCurrentLocator: '3.0' })
  // The request contains `userMovingHistory`, but the saved document must not.
  expect(book).not.toHaveProperty('userMovingHistory')
  expect(first).toMatchObject({ readPercent: 96, completed: true, endAt: expect.any(Number) })
  expect(activity.achievement.completedBooks).toEqual(['b1'])

  // The range is the same as in the first request, so its words must not be added to the stored
  // ones: 500 of 1000 words are 50 percent.
  const [, { progressSummary }] = await saveProgress(createSaveRequest(500), context)
  expect(progressSummary.b1).toMatchObject({ readPercent: 50, completed: true, startAt: first?.startAt })
  // The end must be strictly later, even if both saves happen within the same millisecond, while
  // `startAt` keeps its first value.
  expect(progressSummary.b1?.endAt).toBeGreaterThan(first?.endAt ?? 0)
})

// The rows cover rounding to two decimals, the upper limit and a book without a length. For 30 of
// 20 words, `getPercent` alone would return 150, so the limit of 100 is applied after it, when the
// library progress is updated.
test.each([
  { readWords: 1, bookWords: 3, readPercent: 33.33 },
  { readWords: 30, bookWords: 20, readPercent: 100 },
  { readWords: 30, bookWords: 0, readPercent: 0 },
])(
  '$readWords of $bookWords words are $readPercent percent',
  async ({ readWords, bookWords, readPercent }) => {
    const [, { progressSummary }] = await saveProgress(
      createSaveRequest(readWords, bookWords),
      createDocumentContextForTest(),
    )
    expect(progressSummary.b1?.readPercent).toBe(readPercent)
  },
)

/** Creates a request that counts ten words for each paragraph. */
const createParagraphsRequest = (paragraphs: number[], type: string, _rev: string) => ({
  ...createSaveRequest(0, 100),
  progressData: {
    ...createSaveRequest(0).progressData,
    _rev,
    ranges: paragraphs.map((id) => ({
      range: `${id}.0.50`,
      type,
      date: new Date().toISOString(),
      wordsCount: 10,
    })),
    studyItemWordsCountByDates: { [today]: { wordsCount: paragraphs.length * 10 } },
  },
})

// Paragraphs 4 and 5 are in both requests, once as audio and once as reading. Seven different
// paragraphs of 10 words make 70, where a plain sum would give 90.
test('paragraphs that were read on two devices count once', async () => {
  const context = createDocumentContextForTest()
  await saveProgress(createParagraphsRequest([1, 2, 3, 4, 5], 'audio', ''), context)
  const [book, library, { activity }] = await saveProgress(
    createParagraphsRequest([4, 5, 6, 7], 'reading', ''),
    context,
  )
  expect(book.ranges.map(({ range }) => parseInt(range))).toEqual([1, 2, 3, 4, 5, 6, 7])
  // The count of the day is neither the larger of the two sent numbers (50 and 40) nor their sum,
  // but follows from the merged ranges.
  expect(book.studyItemWordsCountByDates).toEqual({ [today]: { wordsCount: 70 } })
  expect(library.progressSummary.b1).toMatchObject({ readPercent: 70, readWords: 70 })
  expect(activity[0]).toMatchObject({ totalWords: 70 })

  // A request with the revision of the stored document replaces its ranges instead of merging
  // them, so paragraphs 2 to 7 disappear.
  const [replaced] = await saveProgress(createParagraphsRequest([1], 'audio', book._rev ?? ''), context)
  expect(replaced.ranges).toHaveLength(1)
})

test('a reset sets the progress to 0 but keeps the ranges, marked as ignored', async () => {
  const context = createDocumentContextForTest()
  await saveProgress(createSaveRequest(960), context)
  const [written, { progressSummary }] = await resetBookProgress(
    { publicationId: 'b1', userId: 'ann' },
    context,
  )
  expect(written).toMatchObject({ ok: true })
  // A reset does not take back `completed`.
  expect(progressSummary.b1).toMatchObject({ readPercent: 0, readWords: 0, completed: true })
  expect(await getProgress({ publicationId: 'b1', type: 'Book' }, context)).toMatchObject({
    readingCurrentLocator: '',
    ranges: [{ wordsCount: 960, ignore: true }],
    // Without this time, an older position from another device would return.
    placeAt: expect.any(Number),
  })
  const { progressData, ...book } = createSaveRequest(30)
  // Sends the ignored range along with the new one, as a client does that has loaded the book
  // after the reset. Its 960 words must not count: 30 of 1000 words are 3 percent.
  const ranges = [{ ...createSaveRequest(960).progressData.ranges[0]!, ignore: true }, ...progressData.ranges]
  const [, read] = await saveProgress({ ...book, progressData: { ...progressData, ranges } }, context)
  // Without the time of the reset, the old progress would return from another device.
  const resetAt = progressSummary.b1?.resetAt ?? NaN
  expect(read.progressSummary.b1).toMatchObject({ readPercent: 3, readWords: 30, resetAt })
  // Nothing was saved for `b2`, so there is no document to reset and the first result is
  // undefined.
  expect(await resetBookProgress({ publicationId: 'b2', userId: 'ann' }, context)).toMatchObject([
    undefined,
    {},
  ])
})

test('the activity is not saved again if only its times would change', async () => {
  const context = createDocumentContextForTest()
  await saveProgress(createSaveRequest(960), context)
  const { settings: defaults } = await userActivity({ userId: 'ann' }, context)
  expect(defaults.isDefault).toBe(true)
  // Choosing the default values counts as a choice.
  const { settings } = await updateActivitySettings({ userId: 'ann', settings: defaults }, context)
  expect(settings.isDefault).toBe(false)
  // The spy is set up only now, so the writes of the preparation above are not recorded.
  const write = vi.spyOn(context.userRW, 'put')
  await saveProgress(createSaveRequest(960), context)
  // Neither a different `changedAt` alone nor a goal of 1.5 may cause a write.
  await updateActivitySettings({ userId: 'ann', settings: { ...settings, changedAt: 1 } }, context)
  await updateActivitySettings({ userId: 'ann', settings: { ...settings, goal: 1.5 } }, context)
  // The repeated save writes the book and the library once each, and the activity is missing from
  // the list. The ids are sorted because the order of the writes does not matter here.
  expect(write.mock.calls.map(([{ _id }]) => _id).sort()).toEqual([
    'bookprogress-b1_ann',
    'libraryprogress-ann_ann',
  ])

  // The clock of this device is slow. The new goal must still get a later time, or a merge would restore the old one.
  const changed = { ...settings, goal: 30, changedAt: 1 }
  // The expected time is the stored one plus 1 ms, not the sent 1. The completed book shows that
  // new settings leave the achievements alone.
  expect(await updateActivitySettings({ userId: 'ann', settings: changed }, context)).toMatchObject({
    settings: { goal: 30, changedAt: settings.changedAt + 1 },
    achievement: { completedBooks: ['b1'] },
  })
})

// The type is checked inside an async method, so the error arrives as a rejected promise and not
// as a direct throw.
test('saving progress of a publication that is not a book is rejected', async () => {
  const request = { ...createSaveRequest(1), type: 'Compilation' }
  await expect(saveProgress(request, createDocumentContextForTest())).rejects.toThrow(
    'Unknown publication type in saveProgress - Compilation',
  )
})
