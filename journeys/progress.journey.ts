import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import type { StoredDocument } from '@/core/StoredDocument'
import type {
  BookProgressDocument,
  LibraryProgressDocument,
  UserActivityDocument,
} from '@/data/documents/UserDocuments'
import type { InTextRangeLocator } from '@/reader/text/LocatorModel'
import { getDocumentServer } from './documents/getDocumentServer'
import { desktop } from './support/desktop'
import { getStore } from './support/getStore'
import { openOnTwoDevices } from './support/openOnTwoDevices'
import { phone } from './support/phone'
import { useApplication } from './support/useApplication'

const application = useApplication()

/** Returns the position of the first visible line, such as "12.7". */
const getReadingPosition = async (page: Page): Promise<string | undefined> =>
  (await page.locator('.book-scroll-block').getAttribute('data-reading-area'))?.split('--')[0]

async function jumpToMiddle(page: Page): Promise<void> {
  await page.getByRole('button', { name: 'Show Progress Bar' }).click()
  const progressBar = await page.locator('.slider-container').boundingBox()
  await page.mouse.click((progressBar?.x ?? 0) + (progressBar?.width ?? 0) / 2, (progressBar?.y ?? 0) + 4)
  await expect.poll(() => page.locator('.current-progress').textContent()).toMatch(/^(49|50)%$/)
}

const closeBook = (page: Page): Promise<void> => page.getByRole('button', { name: 'Library' }).first().click()
const openBook = (page: Page): Promise<void> =>
  page.getByRole('link', { name: 'The Tall Chair' }).first().click()

test.each([
  ['phone', phone],
  ['desktop', desktop],
])('a book opens at the position where the user left it (%s)', async (_device, profile) => {
  const page = await application.open('#/the-tall-chair/', profile)
  await jumpToMiddle(page)
  expect(await page.getByRole('button', { name: 'Hide Progress Bar' }).isVisible()).toBe(true)

  const position = await getReadingPosition(page)
  // Scrolling closes the progress bar. Clicking the same point of the bar leads to the same position again.
  await page.mouse.wheel(0, 2000)
  await expect.poll(() => getReadingPosition(page)).not.toBe(position)
  await jumpToMiddle(page)
  await expect.poll(() => getReadingPosition(page)).toBe(position)
  await closeBook(page)
  await openBook(page)
  await expect.poll(() => getReadingPosition(page)).toBe(position)
  await page.reload()
  await expect.poll(() => getReadingPosition(page)).toBe(position)
})

test('a book opens at the latest position from any device, unless a link leads to another position', async () => {
  const { origin } = new URL(application.url)
  const session = await application.server.call('signIn', { id: 'traveller', providers: ['traveller'] })
  const [first, second] = await openOnTwoDevices(
    application,
    'the-tall-chair',
    [desktop, desktop],
    'traveller',
  )
  // From now on, the position on the second device is out of date.
  await closeBook(second)
  await second.locator('.library-item').first().waitFor()
  await jumpToMiddle(first)
  const position = await getReadingPosition(first)
  await closeBook(first)
  // The user changes the device only after the server has the new position.
  const isPositionStored = async () =>
    JSON.stringify(await getDocumentServer(origin).readDocuments(session)).includes(
      `"readingArea":"${position}--`,
    )
  await expect.poll(isPositionStored).toBe(true)
  await openBook(second)
  await expect.poll(() => getReadingPosition(second)).toBe(position)

  await first.goto(`${application.url}#/the-tall-chair/?paraId=para_7`)
  await expect.poll(() => getReadingPosition(first)).toMatch(/^7\./)
})

test('after the user has moved on from a search result, the book opens at the new position', async () => {
  const page = await application.open('#/search/', desktop)
  await page.locator('input[name=searchInput]').fill('climbing')
  const book = page.locator('.found-book').filter({ hasText: 'The Tall Chair' })
  await book.locator('.found-passage').last().click()
  await page.locator('.search-req').first().waitFor()
  await expect.poll(() => getReadingPosition(page)).toBeTruthy()
  const foundPosition = await getReadingPosition(page)
  await page.reload()
  await expect.poll(() => getReadingPosition(page)).toBe(foundPosition)

  await jumpToMiddle(page)
  const position = await getReadingPosition(page)
  await page.reload()
  await expect.poll(() => getReadingPosition(page)).toBe(position)
})

const shortBook = { bookId: 'seven-sentences', publicationId: 'seven-sentences', type: 'Book' }

/** Records that the user has heard or read these paragraphs of ten words, as the trackers of the reader do. */
const addReadParagraphs = async (
  page: Page,
  type: 'audio' | 'reading',
  paragraphs: number[],
): Promise<void> =>
  (await getStore(page)).evaluate(
    async (store, [book, rangeType, numbers]) => {
      for (const number of numbers) {
        store.commit('ProgressStore/setAudioCurrentLocator', { ...book, currentLocator: `${number}.0.42` })
        const range = store.getters['ProgressStore/getCurrentAudioPosition'](book) as InTextRangeLocator
        await store.dispatch('ProgressStore/updateUserActivityTracker', {
          ...book,
          tracker: { position: range.endLocator },
          newRange: { range, type: rangeType, date: new Date().toISOString(), wordsCount: 0 },
          wordsCount: 10,
        })
      }
    },
    [shortBook, type, paragraphs] as const,
  )

const getShownProgress = async (page: Page) =>
  (await getStore(page)).evaluate(
    ({ getters }, book) => ({
      ranges: getters['ProgressStore/getCurrentProgressRanges'](book).length,
      words: getters['ProgressStore/getPublicationProgress'](book.publicationId).readWords,
      today: getters['ProgressStore/getTodayReadWords'](book),
    }),
    shortBook,
  )

/** Returns the figures of `getShownProgress` from the documents on the server, and the number of conflicts. */
function getStoredProgress(documents: StoredDocument[]) {
  const findDocument = <T extends StoredDocument>(type: T['type']) =>
    documents.find((document): document is T => document.type === type)
  const { bookId } = shortBook
  const bookProgress = findDocument<BookProgressDocument>('bookprogress')
  const [day] = findDocument<UserActivityDocument>('userActivity')?.activity ?? []
  return {
    ranges: bookProgress?.ranges.length,
    words: findDocument<LibraryProgressDocument>('libraryProgress')?.progressSummary[bookId]?.readWords,
    today: Object.values(bookProgress?.studyItemWordsCountByDates ?? {})[0]?.wordsCount,
    activity: day?.publications[bookId]?.readWords,
    conflicts: documents.filter(({ _conflicts }) => _conflicts).length,
  }
}

test('paragraphs that the user has read offline on both devices are counted only once', async () => {
  const { origin } = new URL(application.url)
  const sentences = Array<string>(7).fill('Each of these seven paragraphs has ten words in all.')
  // The application assumes that the user reads while the book is open. The first paragraph is so long that it
  // is not finished during the test, and does not count.
  const text = ['word '.repeat(2000).trim(), ...sentences].join('\n\n')
  await application.server.call('addBook', { id: shortBook.bookId, text, isListed: true })
  const session = await application.server.call('signIn', { id: 'offline', providers: ['offline'] })
  const devices = await openOnTwoDevices(application, shortBook.bookId, [desktop, desktop], 'offline')
  const [first, second] = devices
  const setOffline = (isOffline: boolean) =>
    Promise.all(devices.map((page) => page.context().setOffline(isOffline)))
  // Progress is recorded only after the text has reached its position.
  for (const page of devices) await expect.poll(() => getReadingPosition(page)).toBeTruthy()

  await setOffline(true)
  await addReadParagraphs(first, 'audio', [2, 3, 4, 5, 6])
  await addReadParagraphs(second, 'reading', [5, 6, 7, 8])
  await setOffline(false)
  const getShownOnAllDevices = () => Promise.all(devices.map(getShownProgress))
  await expect.poll(getShownOnAllDevices).toMatchObject([{ ranges: 7 }, { ranges: 7 }])

  // The next save updates the totals.
  for (const page of devices) {
    const store = await getStore(page)
    await store.evaluate(({ dispatch }, book) => dispatch('ProgressStore/saveUserActivity', book), shortBook)
  }
  const totals = { ranges: 7, words: 70, today: 70 }
  await expect.poll(getShownOnAllDevices).toEqual([totals, totals])
  const readProgressOnServer = async () =>
    getStoredProgress(await getDocumentServer(origin).readDocuments(session))
  await expect.poll(readProgressOnServer).toEqual({ ...totals, activity: 70, conflicts: 0 })
})
