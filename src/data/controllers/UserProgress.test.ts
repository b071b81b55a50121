import { expect, test, vi } from 'vitest'
import { DateUtils } from '@/core/utilities/DateUtils'
import { UserProgress } from '@/data/controllers/UserProgress'
import { createDocumentContextForTest } from '@/data/controllers/createDocumentContextForTest'

const { saveProgress, resetBookProgress, updateActivitySettings, getProgress, userActivity } = UserProgress
const today = DateUtils.get().subtract(4, 'hour').format('YY.MM.DD')

const save = (wordsCount: number, ofWords: number | undefined = 1000) => ({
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
  summaryData: { userId: 'ann', wordsCount: ofWords },
})

test('a book that was completed once stays completed', async () => {
  const place = createDocumentContextForTest()
  const [book, library, activity] = await saveProgress(save(960), place)
  const first = library.progressSummary.b1
  expect(book).toMatchObject({ _id: 'bookprogress-b1', type: 'bookprogress', readingCurrentLocator: '3.0' })
  expect(book).not.toHaveProperty('userMovingHistory')
  expect(first).toMatchObject({ readPercent: 96, completed: true, endAt: expect.any(Number) })
  expect(activity.achievement.completedBooks).toEqual(['b1'])

  const [, { progressSummary }] = await saveProgress(save(500), place)
  expect(progressSummary.b1).toMatchObject({ readPercent: 50, completed: true, startAt: first?.startAt })
  expect(progressSummary.b1?.endAt).toBeGreaterThan(first?.endAt ?? 0)
})

test.each([
  { readWords: 1, ofWords: 3, readPercent: 33.33 },
  { readWords: 30, ofWords: 20, readPercent: 100 },
  { readWords: 30, ofWords: 0, readPercent: 0 },
])('$readWords of $ofWords words are $readPercent percent', async ({ readWords, ofWords, readPercent }) => {
  const [, { progressSummary }] = await saveProgress(save(readWords, ofWords), createDocumentContextForTest())
  expect(progressSummary.b1?.readPercent).toBe(readPercent)
})

/** Ten words for each paragraph, as the trackers credit them. */
const readBook = (paragraphs: number[], type: string, _rev: string) => ({
  ...save(0, 100),
  progressData: {
    ...save(0).progressData,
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

test('what two devices have read of a book counts once', async () => {
  const place = createDocumentContextForTest()
  await saveProgress(readBook([1, 2, 3, 4, 5], 'audio', ''), place)
  const [book, library, { activity }] = await saveProgress(readBook([4, 5, 6, 7], 'reading', ''), place)
  expect(book.ranges.map(({ range }) => parseInt(range))).toEqual([1, 2, 3, 4, 5, 6, 7])
  expect(book.studyItemWordsCountByDates).toEqual({ [today]: { wordsCount: 70 } })
  expect(library.progressSummary.b1).toMatchObject({ readPercent: 70, readWords: 70 })
  expect(activity[0]).toMatchObject({ totalWords: 70 })

  const [replaced] = await saveProgress(readBook([1], 'audio', book._rev ?? ''), place)
  expect(replaced.ranges).toHaveLength(1)
})

test('a reset keeps what was read, and shows it no more', async () => {
  const place = createDocumentContextForTest()
  await saveProgress(save(960), place)
  const [written, { progressSummary }] = await resetBookProgress(
    { publicationId: 'b1', userId: 'ann' },
    place,
  )
  expect(written).toMatchObject({ ok: true })
  expect(progressSummary.b1).toMatchObject({ readPercent: 0, readWords: 0, completed: true })
  expect(await getProgress({ publicationId: 'b1', type: 'Book' }, place)).toMatchObject({
    readingCurrentLocator: '',
    ranges: [{ wordsCount: 960, ignore: true }],
  })
  const { progressData, ...book } = save(30)
  const ranges = [{ ...save(960).progressData.ranges[0]!, ignore: true }, ...progressData.ranges]
  const [, read] = await saveProgress({ ...book, progressData: { ...progressData, ranges } }, place)
  expect(read.progressSummary.b1).toMatchObject({ readPercent: 3, readWords: 30 })
  expect(await resetBookProgress({ publicationId: 'b2', userId: 'ann' }, place)).toMatchObject([
    undefined,
    {},
  ])
})

test('an activity that is the same but for its times is not written', async () => {
  const place = createDocumentContextForTest()
  await saveProgress(save(960), place)
  const { settings: defaults } = await userActivity({ userId: 'ann' }, place)
  expect(defaults.isDefault).toBe(true)
  // Who chooses what was the default has chosen.
  const { settings } = await updateActivitySettings({ userId: 'ann', settings: defaults }, place)
  expect(settings.isDefault).toBe(false)
  const write = vi.spyOn(place.userRW, 'put')
  await saveProgress(save(960), place)
  await updateActivitySettings({ userId: 'ann', settings: { ...settings, changedAt: 1 } }, place)
  await updateActivitySettings({ userId: 'ann', settings: { ...settings, goal: 1.5 } }, place)
  expect(write.mock.calls.map(([{ _id }]) => _id).sort()).toEqual([
    'bookprogress-b1_ann',
    'libraryprogress-ann_ann',
  ])

  // Chosen on a device whose clock is behind: another one that joins both must not bring back the old goal.
  const changed = { ...settings, goal: 30, changedAt: 1 }
  expect(await updateActivitySettings({ userId: 'ann', settings: changed }, place)).toMatchObject({
    settings: { goal: 30, changedAt: settings.changedAt + 1 },
    achievement: { completedBooks: ['b1'] },
  })
})

test('only books are read in ranges', async () => {
  const request = { ...save(1), type: 'Compilation' }
  await expect(saveProgress(request, createDocumentContextForTest())).rejects.toThrow(
    'Unknown publication type in saveProgress - Compilation',
  )
})
