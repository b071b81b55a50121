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
import type { Interference } from '../../../../sample/server/testing/Interference'
import type { TestServer } from '../../../../sample/server/testing/testServer'

const page = document.documentElement
let store: RootStore
let server: TestServer
let events: ScrollEvent['type'][] = []
let unmount = () => {}

const getItems = () => [...document.querySelectorAll<HTMLElement>('.item')]
const getIndexes = () => getItems().map((item) => Number(item.getAttribute('item-index')))
const getTop = (paraId: string) => document.getElementById(paraId)?.getBoundingClientRect().top ?? NaN
const countGaps = () => getItems().filter(({ textContent }) => !textContent).length
const count = (wanted: ScrollEvent['type']) => events.filter((type) => type === wanted).length
const countStable = () => count(BookScrollEvents.STABLE)
const frame = () => new Promise<number>((resolve) => requestAnimationFrame(resolve))

/** The first paragraph on the screen. */
const findTopId = () =>
  [...document.querySelectorAll('.item [data-ww]')].find(
    (paragraph) => paragraph.getBoundingClientRect().bottom > 0,
  )?.id ?? ''

async function openAt(paraId: string, words = 6000): Promise<void> {
  ;({ server, store } = await openBookForTest({ words, chapters: 4 }))
  store.commit('OpenParameterStore/changeParaId', paraId)
  store.commit('PublicationStore/setTransitionOver', true)
  events = []
  store.subscribe(({ type, payload }) => {
    if (type === 'PublicationStore/setBookScrollEvent') events.push((payload as ScrollEvent).type)
  })
  let loads = 0
  const countLoad =
    (change: 1 | -1) =>
    ({ type }: { type: string }): void => {
      if (type === 'PublicationStore/getContentByContentRequest') loads += change
    }
  store.subscribeAction({ before: countLoad(1), after: countLoad(-1), error: countLoad(-1) })
  ;({ unmount } = await mountForTest(BookScroll, { store }))
  await expect.poll(countStable).toBe(1)
  // The first screen comes before the rest, and what lies further away last.
  await expect.poll(() => getItems().length >= 60 && countGaps() === 0 && loads === 0).toBe(true)
}

async function rest(): Promise<void> {
  const stops = count(BookScrollEvents.STOP)
  await expect.poll(() => count(BookScrollEvents.STOP)).toBeGreaterThan(stops)
}

/** Whether text lies over the whole screen. */
function isFilled(): boolean {
  const areas = getItems().flatMap((item) => (item.textContent ? [item.getBoundingClientRect()] : []))
  return areas.some(({ top }) => top <= 0) && areas.some(({ bottom }) => bottom >= innerHeight)
}

/** The requests for text go on, or fail, only when they are let go. */
async function holdText(
  failure: Partial<Interference> = {},
): Promise<{ isAsked: () => Promise<boolean>; letGo: () => Promise<void> }> {
  const address = '/chunked/'
  await server.call('takeRequests')
  await server.call('interfere', { address, hold: true, ...failure })
  const letGo = () => server.call('takeBack', { address })
  onTestFinished(letGo)
  return {
    isAsked: async () =>
      (await server.call('takeRequests')).some((request) => request.address.includes(address)),
    letGo,
  }
}

afterEach(() => unmount())

test('draws the neighbourhood of the opened paragraph, which stands at the top', async () => {
  await openAt('para_3')
  await expect.poll(getIndexes).toEqual(Array.from({ length: 62 }, (_, index) => index))
  expect(getTop('para_3')).toBeCloseTo(0, 0)
})

test('scrolls like paper: nothing jumps, nothing is missing, never more than 120 paragraphs', async () => {
  await openAt('para_3')
  const last = store.getters['PublicationStore/contentLength'] - 1
  for (const [distance, end] of [
    [1000, last],
    [-1000, 0],
  ] as const) {
    for (let tries = 0; tries < 10 && !getIndexes().includes(end); tries += 1) {
      for (let step = 0; step < 5; step += 1) {
        window.scrollBy(0, distance)
        await frame()
      }
      const resting = rest()
      // On a busy machine the text comes a moment later.
      await expect.poll(findTopId).not.toBe('')
      const id = findTopId()
      const top = getTop(id)
      await resting
      await expect.poll(countGaps).toBe(0)
      expect(Math.abs(getTop(id) - top)).toBeLessThanOrEqual(1)
      expect(getItems().length).toBeLessThanOrEqual(120)
    }
    expect(getIndexes()).toContain(end)
  }
}, 30_000)

test('the scroll bar leads to text anywhere in the book and stays where it is', async () => {
  await openAt('para_3', 40_000)
  for (const share of [0.5, 0.9, 0.2]) {
    const top = Math.round(page.scrollHeight * share)
    window.scrollTo(0, top)
    const getShare = () => getIndexes()[60]! / store.getters['PublicationStore/contentLength']
    await expect.poll(() => Math.abs(getShare() - share)).toBeLessThan(0.05)
    await expect.poll(countGaps).toBe(0)
    expect(page.scrollTop).toBe(top)
    expect(Math.abs(getTop(findTopId()))).toBeLessThan(innerHeight)
  }
})

test.each([
  ['upper', -1],
  ['lower', 1],
])('who turns back at the %s edge of the drawn text finds text there', async (_edge, side) => {
  await openAt('para_300', 40_000)
  await expect.poll(getItems).toHaveLength(120)
  const [first, last] = [getItems()[0]!, getItems().at(-1)!].map((item) => item.getBoundingClientRect())
  const edge = page.scrollTop + (side < 0 ? first!.top : last!.bottom)
  window.scrollTo(0, edge + side * 4000)
  await frame()
  await frame()
  window.scrollTo(0, edge - innerHeight / 2)
  await expect.poll(isFilled).toBe(true)
})

test.each([
  ['End', 5000],
  ['Home', -5000],
])('one press of %s is enough, also when the browser stops on the way', async (key, distance) => {
  await openAt('para_300', 40_000)
  document.body.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true }))
  // As it does when text comes in meanwhile.
  window.scrollBy(0, distance)
  const end = distance < 0 ? 0 : store.getters['PublicationStore/contentLength'] - 1
  await expect.poll(getIndexes).toContain(end)
  await expect.poll(countGaps).toBe(0)
  const edge = distance < 0 ? 0 : page.scrollHeight - innerHeight
  expect(Math.abs(page.scrollTop - edge)).toBeLessThan(2)
})

test.each(['a popup', 'the voice'])('End does not carry the text away from %s', async (owner) => {
  await openAt('para_300', 40_000)
  const popup = document.body.appendChild(document.createElement('div'))
  onTestFinished(() => popup.remove())
  if (owner === 'a popup') popup.className = 'v-overlay'
  else await store.dispatch('PlaybackStore/continue')
  popup.dispatchEvent(new KeyboardEvent('keydown', { key: 'End', bubbles: true }))
  const top = page.scrollTop + 500
  // As the voice does when it turns the page.
  window.scrollTo(0, top)
  await rest()
  await frame()
  expect(page.scrollTop).toBeCloseTo(top, 0)
})

test('who comes to the end of the drawn text keeps his place in it while more is drawn', async () => {
  // As under the toolbar.
  document.body.style.paddingTop = '64px'
  onTestFinished(() => document.body.removeAttribute('style'))
  await openAt('para_300', 40_000)
  await expect.poll(getItems).toHaveLength(120)
  const last = getItems().at(-1)!
  const getBottom = () => last.getBoundingClientRect().bottom
  window.scrollBy(0, getBottom() - 10)
  await rest()
  await expect.poll(isFilled).toBe(true)
  expect(getBottom()).toBeCloseTo(10, 0)
})

test('who has come back before a far text has arrived stays', async () => {
  await openAt('para_300', 40_000)
  const top = page.scrollTop
  const { isAsked, letGo } = await holdText()
  window.scrollTo(0, page.scrollHeight * 0.8)
  await expect.poll(isAsked).toBe(true)
  window.scrollTo(0, top)
  await rest()
  const drawn = getIndexes()
  await letGo()
  const isLoaded = () =>
    store.getters['PublicationStore/getParagraphItems']
      .slice(1000)
      .some(({ paragraph }) => paragraph !== undefined)
  await expect.poll(isLoaded).toBe(true)
  await frame()
  await frame()
  expect(getIndexes()).toEqual(drawn)
})

test('a link is followed although the text was still scrolling', async () => {
  await openAt('para_300', 40_000)
  const { letGo } = await holdText()
  window.scrollTo(0, page.scrollHeight * 0.8)
  await frame()
  await frame()
  store.commit('OpenParameterStore/changeParaId', 'para_1200')
  await rest()
  await letGo()
  await expect.poll(() => getTop('para_1200')).toBeCloseTo(0, 0)
})

test('a scroll to the voice that still runs does not carry the place of a link away', async () => {
  await openAt('para_3')
  const { promise, animateScroll = null } = animatedScroll('html', page.scrollTop + 300, 1000)
  store.commit('PublicationStore/setAnimateScroll', animateScroll)
  store.commit('OpenParameterStore/changeParaId', 'para_30')
  await promise
  await expect.poll(() => getTop('para_30')).toBeCloseTo(0, 0)
})

test('near the start, where the paragraphs are much shorter than others, the reader finds text', async () => {
  await openAt('para_300', 40_000)
  const style = document.head.appendChild(document.createElement('style'))
  onTestFinished(() => style.remove())
  style.textContent = '.item { max-height: 16px; overflow: hidden }'
  window.scrollTo(0, (page.scrollHeight * 22) / store.getters['PublicationStore/contentLength'])
  await expect.poll(getIndexes).toContain(0)
  await expect.poll(isFilled).toBe(true)
})

test('without a network the reader keeps his text, and the rest comes with the network', async () => {
  await openAt('para_3', 40_000)
  OnlineStatusMonitor.setOffline()
  window.scrollTo(0, page.scrollHeight / 2)
  await expect.poll(() => count(ErrorTypes.NETWORK_ERROR)).toBeGreaterThan(0)
  expect(count(BookScrollEvents.ERROR)).toBe(0)
  expect(countGaps()).toBeGreaterThan(0)
  OnlineStatusMonitor.setOnline()
  await expect.poll(countGaps).toBe(0)
  expect(Math.abs(getTop(findTopId()))).toBeLessThan(innerHeight)
})

test('a request that fails after the network has come back is made again', async () => {
  await openAt('para_3', 40_000)
  const text = await holdText({ times: 1, answer: { status: 501 } })
  window.scrollTo(0, page.scrollHeight / 2)
  await expect.poll(text.isAsked).toBe(true)
  OnlineStatusMonitor.setOnline()
  await text.letGo()
  await expect.poll(() => getIndexes()[0]! > 0 && countGaps() === 0).toBe(true)
})

test.each([
  ['is on its way', 0, {}],
  ['is lost', 1, { times: 1, answer: { status: 501 } }],
])(
  'a first text that %s when the line drops for a moment is asked for %i times more',
  async (_, times, failure) => {
    ;({ server, store } = await openBookForTest())
    const requestReload = vi.fn()
    store.subscribe(({ type }) => type === 'OpenParameterStore/requestReload' && requestReload())
    const text = await holdText(failure)
    ;({ unmount } = await mountForTest(BookScroll, { store }))
    await expect.poll(text.isAsked).toBe(true)
    for (const isOnline of [false, true]) {
      store.commit('ContextStore/updateIsOnline', isOnline)
      await nextTick()
    }
    await text.letGo()
    await expect.poll(() => getItems().some(({ textContent }) => textContent)).toBe(true)
    expect(requestReload).toHaveBeenCalledTimes(times)
  },
)

test('the line at the top stays there when the font grows', async () => {
  await openAt('para_100')
  window.scrollBy(0, 700)
  await rest()
  const id = findTopId()
  const top = getTop(id)
  for (const size of [200, 70]) {
    document.querySelector<HTMLElement>('.book-scroll-block')!.style.fontSize = `${size}%`
    await frame()
    await frame()
    expect(findTopId()).toBe(id)
    expect(Math.abs(getTop(id) - top)).toBeLessThan(10)
  }
})

test('text that arrives above moves nothing, even while the reader scrolls', async () => {
  await openAt('para_100')
  window.scrollBy(0, 700)
  await rest()
  const id = findTopId()
  const top = getTop(id)
  getItems()[0]!.style.height = '900px'
  window.scrollBy(0, 30)
  await frame()
  await frame()
  expect(getTop(id)).toBeCloseTo(top - 30, 0)
})

test('after the first stable text another place comes with another list, and no id is there twice', async () => {
  await openAt('para_3')
  store.commit('PublicationStore/setIsScrollStabled', true)
  const first = document.querySelector('.list')
  const drawn = new MutationObserver(() => {
    const ids = [...document.querySelectorAll('[data-ww]')].map(({ id }) => id)
    expect(new Set(ids).size).toBe(ids.length)
  })
  drawn.observe(document.body, { childList: true, subtree: true })
  store.commit('OpenParameterStore/changeParaId', 'para_200')
  await expect.poll(countStable).toBe(2)
  drawn.disconnect()
  expect(first?.isConnected).toBe(false)
  expect(getTop('para_200')).toBeCloseTo(0, 0)
})

test('a link to the open paragraph marks its passage and gives another stable text', async () => {
  await openAt('para_100')
  store.commit('OpenParameterStore/setOpenParameters', {
    isOpenFromLink: true,
    openOffset: -50,
    highlight: buildHighlightFromRawData({ selectionString: '100.0~100.5' }),
  })
  await expect.poll(countStable).toBe(2)
  expect(getTop('para_100')).toBeCloseTo(50, 0)
  expect(document.querySelector('#para_100 .search-sentence')?.textContent).toBeTruthy()
})

test('a mark whose block the book has lost is left out, and search words are marked wherever text is drawn', async () => {
  await openAt('para_100')
  const raw = { selectionString: 'lost.0~lost.9', stems: ['a'] }
  store.commit('OpenParameterStore/setOpenParameters', { highlight: buildHighlightFromRawData(raw) })
  const countMarks = () => getItems().filter((item) => item.querySelector('.search-req')).length
  await expect.poll(countMarks).toBeGreaterThan(0)
  store.commit('OpenParameterStore/changeParaId', 'para_200')
  await expect.poll(() => getIndexes()[0]! > 100 && countMarks() > 0).toBe(true)
  expect(events).not.toContain(BookScrollEvents.ERROR)
})

test('the play button of a paragraph comes with its narration and plays it', async () => {
  await openAt('para_3')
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
  // The space key is for the voice now.
  expect(document.activeElement).toBe(document.body)
})
