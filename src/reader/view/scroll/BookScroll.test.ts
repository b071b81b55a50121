import { afterEach, expect, onTestFinished, test, vi } from 'vitest'
import { nextTick } from 'vue'
import { ErrorTypes } from '@/core/constants/application/ErrorTypes'
import type { RootStore } from '@/core/readerStore'
import { mountForTest } from '@/layouts/mountForTest'
import { OnlineStatusMonitor } from '@/platform/OnlineStatusMonitor'
import { openBookForTest } from '@/reader/narration/openBookForTest'
import { buildHighlightFromRawData } from '@/reader/opening/OpenParameterModels'
import { BookScrollEvents } from '@/reader/publication/events/BookScrollEvents'
import type { ScrollEvent } from '@/reader/publication/events/ScrollEvent'
import { animatedScroll } from '@/reader/publication/scrolling/animatedScroll'
import BookScroll from '@/reader/view/scroll/BookScroll.vue'
import type { Interception } from '../../../../sample/server/testing/Interception'
import type { TestServer } from '../../../../sample/server/testing/getTestServer'

const page = document.documentElement
let store: RootStore
let server: TestServer
let events: ScrollEvent['type'][] = []
let unmount = () => {}

const getItems = () => [...document.querySelectorAll<HTMLElement>('.item')]
const getIndexes = () => getItems().map((item) => Number(item.getAttribute('item-index')))
const getTop = (paraId: string) => document.getElementById(paraId)?.getBoundingClientRect().top ?? NaN
const countMissingTexts = () => getItems().filter(({ textContent }) => !textContent).length
const countEvents = (type: ScrollEvent['type']) => events.filter((event) => event === type).length
const countStableEvents = () => countEvents(BookScrollEvents.STABLE)
const nextFrame = () => new Promise<number>((resolve) => requestAnimationFrame(resolve))

const getFirstVisibleId = () =>
  [...document.querySelectorAll('.item [data-ww]')].find(
    (paragraph) => paragraph.getBoundingClientRect().bottom > 0,
  )?.id ?? ''

async function openBookAt(paraId: string, words = 6000): Promise<void> {
  ;({ server, store } = await openBookForTest({ words, chapters: 4 }))
  store.commit('OpenParameterStore/changeParaId', paraId)
  store.commit('PublicationStore/setTransitionOver', true)
  events = []
  store.subscribe(({ type, payload }) => {
    if (type === 'PublicationStore/setBookScrollEvent') events.push((payload as ScrollEvent).type)
  })
  let pendingLoads = 0
  const changePendingLoads =
    (change: 1 | -1) =>
    ({ type }: { type: string }): void => {
      if (type === 'PublicationStore/getContentByContentRequest') pendingLoads += change
    }
  store.subscribeAction({
    before: changePendingLoads(1),
    after: changePendingLoads(-1),
    error: changePendingLoads(-1),
  })
  ;({ unmount } = await mountForTest(BookScroll, { store }))
  await expect.poll(countStableEvents).toBe(1)
  // The text is loaded in several steps, beginning with the first screen.
  await expect
    .poll(() => getItems().length >= 60 && countMissingTexts() === 0 && pendingLoads === 0)
    .toBe(true)
}

/** Resolves when the list reports that the text has stopped scrolling. */
async function whenStopped(): Promise<void> {
  const stops = countEvents(BookScrollEvents.STOP)
  await expect.poll(() => countEvents(BookScrollEvents.STOP)).toBeGreaterThan(stops)
}

/** Whether there is text from the top of the screen to the bottom. */
function isScreenFilled(): boolean {
  const areas = getItems().flatMap((item) => (item.textContent ? [item.getBoundingClientRect()] : []))
  return areas.some(({ top }) => top <= 0) && areas.some(({ bottom }) => bottom >= innerHeight)
}

/** Delays all requests for text until `release` is called. With `failure`, they fail after that. */
async function holdTextRequests(
  failure: Partial<Interception> = {},
): Promise<{ wasRequested: () => Promise<boolean>; release: () => Promise<void> }> {
  const urlPart = '/chunked/'
  await server.call('consumeRequests')
  await server.call('intercept', { url: urlPart, hold: true, ...failure })
  const release = () => server.call('stopIntercepting', { url: urlPart })
  onTestFinished(release)
  return {
    wasRequested: async () =>
      (await server.call('consumeRequests')).some((request) => request.url.includes(urlPart)),
    release,
  }
}

afterEach(() => unmount())

test('the opened paragraph is at the top, and only the paragraphs around it are rendered', async () => {
  await openBookAt('para_3')
  await expect.poll(getIndexes).toEqual(Array.from({ length: 62 }, (_, index) => index))
  expect(getTop('para_3')).toBeCloseTo(0, 0)
})

test('a click on a link in the text never changes the URL, even while the text is still opening', async () => {
  ;({ store } = await openBookForTest({ words: 100 }))
  // Until this transition is over, the text does not count as stable.
  store.commit('PublicationStore/setTransitionOver', false)
  ;({ unmount } = await mountForTest(BookScroll, { store }))
  await expect.poll(() => document.getElementById('para_3')).not.toBeNull()
  const link = document.createElement('a')
  link.href = '#note'
  document.getElementById('para_3')?.append(link)
  const click = new MouseEvent('click', { bubbles: true, cancelable: true })
  link.dispatchEvent(click)
  expect(click.defaultPrevented).toBe(true)
})

test('scrolling never makes the text jump, leaves gaps or renders more than 120 paragraphs', async () => {
  await openBookAt('para_3')
  const last = store.getters['PublicationStore/contentLength'] - 1
  for (const [distance, end] of [
    [1000, last],
    [-1000, 0],
  ] as const) {
    for (let attempts = 0; attempts < 10 && !getIndexes().includes(end); attempts += 1) {
      for (let step = 0; step < 5; step += 1) {
        window.scrollBy(0, distance)
        await nextFrame()
      }
      const stopping = whenStopped()
      // On a slow machine, the text appears a moment later.
      await expect.poll(getFirstVisibleId).not.toBe('')
      const id = getFirstVisibleId()
      const top = getTop(id)
      await stopping
      await expect.poll(countMissingTexts).toBe(0)
      expect(Math.abs(getTop(id) - top)).toBeLessThanOrEqual(1)
      expect(getItems().length).toBeLessThanOrEqual(120)
    }
    expect(getIndexes()).toContain(end)
  }
}, 30_000)

test('when the user drags the scroll bar, the text there is loaded and the scroll position stays the same', async () => {
  await openBookAt('para_3', 40_000)
  for (const share of [0.5, 0.9, 0.2]) {
    const top = Math.round(page.scrollHeight * share)
    window.scrollTo(0, top)
    const getShare = () => getIndexes()[60]! / store.getters['PublicationStore/contentLength']
    await expect.poll(() => Math.abs(getShare() - share)).toBeLessThan(0.05)
    await expect.poll(countMissingTexts).toBe(0)
    expect(page.scrollTop).toBe(top)
    expect(Math.abs(getTop(getFirstVisibleId()))).toBeLessThan(innerHeight)
  }
})

test.each([
  ['upper', -1],
  ['lower', 1],
])('text is visible after scrolling past the %s edge of the rendered text and back', async (_title, side) => {
  await openBookAt('para_300', 40_000)
  await expect.poll(getItems).toHaveLength(120)
  const [first, last] = [getItems()[0]!, getItems().at(-1)!].map((item) => item.getBoundingClientRect())
  const edge = page.scrollTop + (side < 0 ? first!.top : last!.bottom)
  window.scrollTo(0, edge + side * 4000)
  await nextFrame()
  await nextFrame()
  window.scrollTo(0, edge - innerHeight / 2)
  await expect.poll(isScreenFilled).toBe(true)
})

test.each([
  ['End', 5000],
  ['Home', -5000],
])('the %s key scrolls to that end of the book, even if the browser stops earlier', async (key, distance) => {
  await openBookAt('para_300', 40_000)
  document.body.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true }))
  // The browser scrolls only this far if text is loaded at the same time.
  window.scrollBy(0, distance)
  const end = distance < 0 ? 0 : store.getters['PublicationStore/contentLength'] - 1
  await expect.poll(getIndexes).toContain(end)
  await expect.poll(countMissingTexts).toBe(0)
  const edge = distance < 0 ? 0 : page.scrollHeight - innerHeight
  expect(Math.abs(page.scrollTop - edge)).toBeLessThan(2)
})

test.each([
  ['is pressed in a popup', true],
  ['is pressed while the narration plays', false],
])('the text does not scroll to its end if the End key %s', async (_title, isInPopup) => {
  await openBookAt('para_300', 40_000)
  const popup = document.body.appendChild(document.createElement('div'))
  onTestFinished(() => popup.remove())
  if (isInPopup) popup.className = 'v-overlay'
  else await store.dispatch('PlaybackStore/continue')
  popup.dispatchEvent(new KeyboardEvent('keydown', { key: 'End', bubbles: true }))
  const top = page.scrollTop + 500
  // The narration scrolls like this to the next page.
  window.scrollTo(0, top)
  await whenStopped()
  await nextFrame()
  expect(page.scrollTop).toBeCloseTo(top, 0)
})

test('at the end of the rendered text, the visible line stays in place while more text is rendered', async () => {
  // The space that the toolbar covers.
  document.body.style.paddingTop = '64px'
  onTestFinished(() => document.body.removeAttribute('style'))
  await openBookAt('para_300', 40_000)
  await expect.poll(getItems).toHaveLength(120)
  const last = getItems().at(-1)!
  const getBottom = () => last.getBoundingClientRect().bottom
  window.scrollBy(0, getBottom() - 10)
  await whenStopped()
  await expect.poll(isScreenFilled).toBe(true)
  expect(getBottom()).toBeCloseTo(10, 0)
})

test('distant text that loads after the user has scrolled back does not replace the visible text', async () => {
  await openBookAt('para_300', 40_000)
  const top = page.scrollTop
  const { wasRequested, release } = await holdTextRequests()
  window.scrollTo(0, page.scrollHeight * 0.8)
  await expect.poll(wasRequested).toBe(true)
  window.scrollTo(0, top)
  await whenStopped()
  const renderedIndexes = getIndexes()
  await release()
  const isLoaded = () =>
    store.getters['PublicationStore/getParagraphItems']
      .slice(1000)
      .some(({ paragraph }) => paragraph !== undefined)
  await expect.poll(isLoaded).toBe(true)
  await nextFrame()
  await nextFrame()
  expect(getIndexes()).toEqual(renderedIndexes)
})

test('a link moves the text to its paragraph even if the user has just scrolled far away', async () => {
  await openBookAt('para_300', 40_000)
  const { release } = await holdTextRequests()
  window.scrollTo(0, page.scrollHeight * 0.8)
  await nextFrame()
  await nextFrame()
  store.commit('OpenParameterStore/changeParaId', 'para_1200')
  await whenStopped()
  await release()
  await expect.poll(() => getTop('para_1200')).toBeCloseTo(0, 0)
})

test('a running scroll animation does not move the text away from the position of a link', async () => {
  await openBookAt('para_3')
  const { promise, animateScroll = null } = animatedScroll('html', page.scrollTop + 300, 1000)
  store.commit('PublicationStore/setAnimateScroll', animateScroll)
  store.commit('OpenParameterStore/changeParaId', 'para_30')
  await promise
  await expect.poll(() => getTop('para_30')).toBeCloseTo(0, 0)
})

test('text is visible near the start even if the paragraphs there are much shorter than estimated', async () => {
  await openBookAt('para_300', 40_000)
  const style = document.head.appendChild(document.createElement('style'))
  onTestFinished(() => style.remove())
  style.textContent = '.item { max-height: 16px; overflow: hidden }'
  window.scrollTo(0, (page.scrollHeight * 22) / store.getters['PublicationStore/contentLength'])
  await expect.poll(getIndexes).toContain(0)
  await expect.poll(isScreenFilled).toBe(true)
})

test('text that cannot be loaded offline is loaded when the device is online again', async () => {
  await openBookAt('para_3', 40_000)
  OnlineStatusMonitor.setOffline()
  window.scrollTo(0, page.scrollHeight / 2)
  await expect.poll(() => countEvents(ErrorTypes.NETWORK_ERROR)).toBeGreaterThan(0)
  expect(countEvents(BookScrollEvents.ERROR)).toBe(0)
  expect(countMissingTexts()).toBeGreaterThan(0)
  OnlineStatusMonitor.setOnline()
  await expect.poll(countMissingTexts).toBe(0)
  expect(Math.abs(getTop(getFirstVisibleId()))).toBeLessThan(innerHeight)
})

test('the text of a closed book is not loaded when the device is online again', async () => {
  await openBookAt('para_3', 40_000)
  OnlineStatusMonitor.setOffline()
  onTestFinished(() => OnlineStatusMonitor.setOnline())
  window.scrollTo(0, page.scrollHeight / 2)
  await expect.poll(countMissingTexts).toBeGreaterThan(0)
  unmount()
  const { wasRequested } = await holdTextRequests()
  OnlineStatusMonitor.setOnline()
  await nextFrame()
  expect(await wasRequested()).toBe(false)
})

test('a request for text that fails although the device is online again is repeated', async () => {
  await openBookAt('para_3', 40_000)
  const requests = await holdTextRequests({ times: 1, response: { status: 501 } })
  window.scrollTo(0, page.scrollHeight / 2)
  await expect.poll(requests.wasRequested).toBe(true)
  OnlineStatusMonitor.setOnline()
  await requests.release()
  await expect.poll(() => getIndexes()[0]! > 0 && countMissingTexts() === 0).toBe(true)
})

test.each([
  ['succeeds', 0, {}],
  ['fails', 1, { times: 1, response: { status: 501 } }],
])(
  'if the connection is lost for a moment and the first request for text %s, the text is requested %i more times',
  async (_title, times, failure) => {
    ;({ server, store } = await openBookForTest())
    const requestReload = vi.fn()
    store.subscribe(({ type }) => type === 'OpenParameterStore/requestReload' && requestReload())
    const requests = await holdTextRequests(failure)
    ;({ unmount } = await mountForTest(BookScroll, { store }))
    await expect.poll(requests.wasRequested).toBe(true)
    for (const isOnline of [false, true]) {
      store.commit('ContextStore/updateIsOnline', isOnline)
      await nextTick()
    }
    await requests.release()
    await expect.poll(() => getItems().some(({ textContent }) => textContent)).toBe(true)
    expect(requestReload).toHaveBeenCalledTimes(times)
  },
)

test('the first visible paragraph stays at the top when the font size changes', async () => {
  await openBookAt('para_100')
  window.scrollBy(0, 700)
  await whenStopped()
  const id = getFirstVisibleId()
  const top = getTop(id)
  for (const size of [200, 70]) {
    document.querySelector<HTMLElement>('.book-scroll-block')!.style.fontSize = `${size}%`
    await nextFrame()
    await nextFrame()
    expect(getFirstVisibleId()).toBe(id)
    expect(Math.abs(getTop(id) - top)).toBeLessThan(10)
  }
})

test('the visible text stays in place when a paragraph above it grows, even while the user scrolls', async () => {
  await openBookAt('para_100')
  window.scrollBy(0, 700)
  await whenStopped()
  const id = getFirstVisibleId()
  const top = getTop(id)
  getItems()[0]!.style.height = '900px'
  window.scrollBy(0, 30)
  await nextFrame()
  await nextFrame()
  expect(getTop(id)).toBeCloseTo(top - 30, 0)
})

test('when another position is opened later, the list of paragraphs is created again, without duplicate ids', async () => {
  await openBookAt('para_3')
  store.commit('PublicationStore/setIsScrollStabled', true)
  const firstList = document.querySelector('.list')
  const observer = new MutationObserver(() => {
    const ids = [...document.querySelectorAll('[data-ww]')].map(({ id }) => id)
    expect(new Set(ids).size).toBe(ids.length)
  })
  observer.observe(document.body, { childList: true, subtree: true })
  store.commit('OpenParameterStore/changeParaId', 'para_200')
  await expect.poll(countStableEvents).toBe(2)
  observer.disconnect()
  expect(firstList?.isConnected).toBe(false)
  expect(getTop('para_200')).toBeCloseTo(0, 0)
})

test('a link to a passage in the paragraph that is already open highlights the passage and scrolls to it again', async () => {
  await openBookAt('para_100')
  store.commit('OpenParameterStore/setOpenParameters', {
    isOpenFromLink: true,
    openOffset: -50,
    highlight: buildHighlightFromRawData({ selectionString: '100.0~100.5' }),
  })
  await expect.poll(countStableEvents).toBe(2)
  expect(getTop('para_100')).toBeCloseTo(50, 0)
  expect(document.querySelector('#para_100 .search-sentence')?.textContent).toBeTruthy()
})

test('search words are highlighted in all rendered text, even if the passage to highlight no longer exists', async () => {
  await openBookAt('para_100')
  const highlight = { selectionString: 'lost.0~lost.9', stems: ['a'] }
  store.commit('OpenParameterStore/setOpenParameters', { highlight: buildHighlightFromRawData(highlight) })
  const countHighlightedItems = () => getItems().filter((item) => item.querySelector('.search-req')).length
  await expect.poll(countHighlightedItems).toBeGreaterThan(0)
  store.commit('OpenParameterStore/changeParaId', 'para_200')
  await expect.poll(() => getIndexes()[0]! > 100 && countHighlightedItems() > 0).toBe(true)
  expect(events).not.toContain(BookScrollEvents.ERROR)
})

test('when the narration data is loaded, paragraphs get play buttons that start the narration', async () => {
  await openBookAt('para_3')
  const paragraph = document.getElementById('para_4')!
  const publicationId = store.getters['OpenParameterStore/getPublicationId']
  expect(paragraph.querySelector('.paragraph-play-buttons')).toBeNull()
  await store.dispatch('PublicationStore/initPublicationAudio', { publicationId })
  await expect.poll(() => paragraph.querySelector('.paragraph-play-buttons use')).not.toBeNull()
  expect(paragraph.isConnected).toBe(true)

  const play = vi.fn()
  store.subscribeAction({
    before: ({ type, payload }) => type === 'PlaybackStore/prepareAudio' && play(payload),
  })
  paragraph.querySelector<HTMLElement>('.paragraph-play-buttons')!.focus()
  paragraph.querySelector('use')!.dispatchEvent(new MouseEvent('click', { bubbles: true }))
  await expect.poll(() => play.mock.calls).toEqual([[{ paraId: 'para_4' }]])
  // Otherwise, the space key would click the button instead of pausing the narration.
  expect(document.activeElement).toBe(document.body)
})
