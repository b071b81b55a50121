import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import type { StoredDocument } from '@/core/StoredDocument'
import type {
  BookProgressDocument,
  LibraryProgressDocument,
  UserActivityDocument,
} from '@/data/documents/UserDocuments'
import type { InTextRangeLocator } from '@/reader/text/LocatorModel'
import { getTestServer } from '../sample/server/testing/getTestServer'
import { getDocumentServer } from './documents/getDocumentServer'
import { getStore } from './support/getStore'
import { openOnTwoDevices } from './support/openOnTwoDevices'
import { phone } from './support/phone'
import { useApplication } from './support/useApplication'

const application = useApplication()

const desktop = { viewport: { width: 1400, height: 900 } }

/** The first line that is in sight. */
const getPlace = async (page: Page): Promise<string | undefined> =>
  (await page.locator('.book-scroll-block').getAttribute('data-reading-area'))?.split('--')[0]

async function jumpToMiddle(page: Page): Promise<void> {
  await page.getByRole('button', { name: 'Show Progress Bar' }).click()
  const line = await page.locator('.slider-container').boundingBox()
  await page.mouse.click((line?.x ?? 0) + (line?.width ?? 0) / 2, (line?.y ?? 0) + 4)
  await expect.poll(() => page.locator('.current-progress').textContent()).toMatch(/^(49|50)%$/)
}

const leave = (page: Page): Promise<void> => page.getByRole('button', { name: 'Library' }).first().click()
const open = (page: Page): Promise<void> => page.getByRole('link', { name: 'The Tall Chair' }).first().click()

test.each([
  ['phone', phone],
  ['desktop', desktop],
])('who comes back to a book finds his place, and how far he is (%s)', async (_device, profile) => {
  const page = await application.open('#/the-tall-chair/', profile)
  await jumpToMiddle(page)
  expect(await page.getByRole('button', { name: 'Hide Progress Bar' }).isVisible()).toBe(true)

  const place = await getPlace(page)
  // Scrolling on closes the line, and the same place on it leads back.
  await page.mouse.wheel(0, 2000)
  await expect.poll(() => getPlace(page)).not.toBe(place)
  await jumpToMiddle(page)
  await expect.poll(() => getPlace(page)).toBe(place)
  await leave(page)
  await open(page)
  await expect.poll(() => getPlace(page)).toBe(place)
  await page.reload()
  await expect.poll(() => getPlace(page)).toBe(place)
})

test('a book opens where it was read last, on whichever device, and a link leads to its own place', async () => {
  const { origin } = new URL(application.url)
  const session = await getTestServer(origin).call('signIn', { id: 'elsewhere', providers: ['elsewhere'] })
  const [first, second] = await openOnTwoDevices(
    application,
    'the-tall-chair',
    [desktop, desktop],
    'elsewhere',
  )
  // It keeps an older place.
  await leave(second)
  await second.locator('.library-item').first().waitFor()
  await jumpToMiddle(first)
  const place = await getPlace(first)
  await leave(first)
  // Nobody changes devices faster than the place does.
  const readStored = async () =>
    JSON.stringify(await getDocumentServer(origin).readDocuments(session)).includes(
      `"readingArea":"${place}--`,
    )
  await expect.poll(readStored).toBe(true)
  await open(second)
  await expect.poll(() => getPlace(second)).toBe(place)

  await first.goto(`${application.url}#/the-tall-chair/?paraId=para_7`)
  await expect.poll(() => getPlace(first)).toMatch(/^7\./)
})

test('who reads on from a place that was found comes back there, and not to what he found', async () => {
  const page = await application.open('#/search/', desktop)
  await page.locator('input[name=searchInput]').fill('climbing')
  const book = page.locator('.found-book').filter({ hasText: 'The Tall Chair' })
  await book.locator('.found-passage').last().click()
  await page.locator('.search-req').first().waitFor()
  await expect.poll(() => getPlace(page)).toBeTruthy()
  const found = await getPlace(page)
  await page.reload()
  await expect.poll(() => getPlace(page)).toBe(found)

  await jumpToMiddle(page)
  const place = await getPlace(page)
  await page.reload()
  await expect.poll(() => getPlace(page)).toBe(place)
})

const shortBook = { bookId: 'seven-sentences', publicationId: 'seven-sentences', type: 'Book' }

/** Credits paragraphs of ten words, as the trackers do. */
const read = async (page: Page, type: 'audio' | 'reading', paragraphs: number[]): Promise<void> =>
  (await getStore(page)).evaluate(
    async (store, [book, kind, numbers]) => {
      for (const number of numbers) {
        store.commit('ProgressStore/setAudioCurrentLocator', { ...book, currentLocator: `${number}.0.42` })
        const range = store.getters['ProgressStore/getCurrentAudioPosition'](book) as InTextRangeLocator
        await store.dispatch('ProgressStore/updateUserActivityTracker', {
          ...book,
          tracker: { position: range.endLocator },
          newRange: { range, type: kind, date: new Date().toISOString(), wordsCount: 0 },
          wordsCount: 10,
        })
      }
    },
    [shortBook, type, paragraphs] as const,
  )

const countRead = async (page: Page) =>
  (await getStore(page)).evaluate(
    ({ getters }, book) => ({
      ranges: getters['ProgressStore/getCurrentProgressRanges'](book).length,
      words: getters['ProgressStore/getPublicationProgress'](book.publicationId).readWords,
      today: getters['ProgressStore/getTodayReadWords'](book),
    }),
    shortBook,
  )

function countStored(documents: StoredDocument[]) {
  const find = <T extends StoredDocument>(type: T['type']) =>
    documents.find((document): document is T => document.type === type)
  const { bookId } = shortBook
  const record = find<BookProgressDocument>('bookprogress')
  const [day] = find<UserActivityDocument>('userActivity')?.activity ?? []
  return {
    ranges: record?.ranges.length,
    words: find<LibraryProgressDocument>('libraryProgress')?.progressSummary[bookId]?.readWords,
    today: Object.values(record?.studyItemWordsCountByDates ?? {})[0]?.wordsCount,
    activity: day?.publications[bookId]?.readWords,
    conflicts: documents.filter(({ _conflicts }) => _conflicts).length,
  }
}

test('what two devices read without a network, partly the same, counts once', async () => {
  const { origin } = new URL(application.url)
  const server = getTestServer(origin)
  const sentences = Array<string>(7).fill('Each of these seven paragraphs has ten words in all.')
  // The eye of a reader who does nothing walks through the first paragraph as long as the test lasts.
  const text = ['word '.repeat(2000).trim(), ...sentences].join('\n\n')
  await server.call('addBook', { id: shortBook.bookId, text, isListed: true })
  const session = await server.call('signIn', { id: 'apart', providers: ['apart'] })
  const devices = await openOnTwoDevices(application, shortBook.bookId, [desktop, desktop], 'apart')
  const [one, two] = devices
  const setOffline = (isOffline: boolean) =>
    Promise.all(devices.map((page) => page.context().setOffline(isOffline)))
  // What is read counts once the text stands.
  for (const page of devices) await expect.poll(() => getPlace(page)).toBeTruthy()

  await setOffline(true)
  await read(one, 'audio', [2, 3, 4, 5, 6])
  await read(two, 'reading', [5, 6, 7, 8])
  await setOffline(false)
  const countAll = () => Promise.all(devices.map(countRead))
  await expect.poll(countAll).toMatchObject([{ ranges: 7 }, { ranges: 7 }])

  // The sums follow with the next save.
  for (const page of devices) {
    const store = await getStore(page)
    await store.evaluate(({ dispatch }, book) => dispatch('ProgressStore/saveUserActivity', book), shortBook)
  }
  const sums = { ranges: 7, words: 70, today: 70 }
  await expect.poll(countAll).toEqual([sums, sums])
  const readStored = async () => countStored(await getDocumentServer(origin).readDocuments(session))
  await expect.poll(readStored).toEqual({ ...sums, activity: 70, conflicts: 0 })
})
