import { afterEach, beforeEach, expect, onTestFinished, test } from 'vitest'
import { page } from 'vitest/browser'
import { h, nextTick, onUpdated, shallowRef } from 'vue'
import { HighlightModes } from '@/core/constants/materials/HighlightModes'
import type { RootStore } from '@/core/readerStore'
import { whenPainted } from '@/core/utilities/whenPainted'
import { mountForTest } from '@/layouts/mountForTest'
import { openBookForTest } from '@/reader/narration/openBookForTest'
import Scrubber from '@/reader/narration/scrubber/Scrubber.vue'
import { deserialize, type InTextRangeLocator } from '@/reader/text/LocatorModel'
import '@/styles/properties.css'

let store: RootStore
let bookId: string
let unmount = () => {}

const getElement = (selector: string) => document.querySelector<HTMLElement>(selector)!
const getBox = (selector: string) => getElement(selector).getBoundingClientRect()

const paraRenderRange = shallowRef({ startParaId: '', endParaId: '' })
const columnStyle = 'position: absolute; inset: 64px 0 auto'

/** Like the text of the reader, it starts below the toolbar, and changes the space above the text after each update. */
const TextColumn = (markup: string[]) => ({
  setup() {
    onUpdated(() => void (getElement('.book-scroll-class').style.paddingTop = '30px'))
    return () =>
      h('div', { class: 'book-scroll-class', dir: 'ltr', style: columnStyle }, [
        h('div', { style: 'font: 20px/40px serif; width: 600px; margin: auto', innerHTML: markup.join('') }),
        h(Scrubber, { paraRenderRange: paraRenderRange.value }),
      ])
  },
})

beforeEach(async () => {
  await page.viewport(1000, 700)
  document.documentElement.className = 'publication-scroll'
  const book = await openBookForTest({ words: 120 })
  ;({ store, bookId } = book)
  await store.dispatch('PublicationStore/initPublicationAudio', { publicationId: bookId })
  store.commit('PlaybackStore/setCurrentBookId', bookId)
  await store.dispatch('ReadingSettingsStore/initReadingSettings', {
    bookId,
    lang: 'en',
    audioSpeed: 140,
    highlightMode: HighlightModes.HIGHLIGHT,
    scrollingMode: 'eachPageMode',
  })
  ;({ unmount } = await mountForTest(TextColumn(book.markup), { store }))
})
afterEach(() => {
  unmount()
  document.documentElement.className = ''
})

const showScrubber = async (locator: string): Promise<void> => {
  const { startLocator } = deserialize(locator) as InTextRangeLocator
  await store.dispatch('PlaybackStore/showScrubberByLocator', { bookId, InTextLocator: startLocator })
  await nextTick()
}
const getWords = () => store.getters['PublicationStore/getParagraphAlignment'](bookId, 'para_2')![1]
const getWordBox = (locator: string) => getBox(`.word-element-${locator.replaceAll('.', '-')}`)
const getMiddle = ({ top, height }: DOMRect) => top + height / 2

/** Drags the scrubber down by a distance in px. */
async function dragDown(distance: number): Promise<void> {
  const { left, top } = getBox('.handle')
  const sendMouseEvent = (target: EventTarget, type: string, clientY: number) =>
    target.dispatchEvent(new MouseEvent(type, { clientX: left, clientY, bubbles: true, cancelable: true }))
  sendMouseEvent(getElement('.handle'), 'mousedown', top)
  await nextTick()
  sendMouseEvent(window, 'mousemove', top + distance)
  await nextTick()
  sendMouseEvent(window, 'mouseup', top + distance)
}

test('the scrubber highlights the spoken line up to the end of the spoken word', async () => {
  await showScrubber('2.0.1')
  for (const index of [1, 8, 20, 31]) {
    const locator = getWords()[index] ?? ''
    const [time = NaN] = store.getters['PublicationStore/getParagraphAlignment'](bookId, 'para_2')![0][index]!
    store.commit('PlaybackStore/setCurrentTime', time)
    // Only one tick, because the scrubber must move in the same frame in which the time changes.
    await nextTick()
    expect(getMiddle(getBox('.scrubber'))).toBeCloseTo(getMiddle(getWordBox(locator)), 0)
    expect(getBox('.fill').right).toBeCloseTo(getWordBox(locator).right, 0)
  }
})

test('the scrubber stays on the spoken word when other paragraphs are rendered', async () => {
  await showScrubber('2.0.1')
  paraRenderRange.value = { startParaId: 'para_1', endParaId: 'para_3' }
  // First the text moves, then the scrubber. Both must happen before the next frame.
  for (let step = 0; step < 3; step += 1) await nextTick()
  expect(getMiddle(getBox('.scrubber'))).toBeCloseTo(getMiddle(getWordBox(getWords()[0] ?? '')), 0)
})

test('the scrubber stays on the spoken word when the space above the text changes', async () => {
  await showScrubber('2.0.1')
  await whenPainted()
  getElement('.book-scroll-class').style.paddingTop = '200px'
  const getDistance = () => getMiddle(getBox('.scrubber')) - getMiddle(getWordBox(getWords()[0] ?? ''))
  await expect.poll(getDistance).toBeCloseTo(0, 0)
})

test('dragging the scrubber to another line plays from there, but a drag of a few pixels does not', async () => {
  await showScrubber('2.0.1')
  const requests: unknown[] = []
  store.subscribeAction({ before: ({ type, payload }) => requests.push([type, payload]) })
  await dragDown(3)
  expect(requests).toEqual([['PlaybackStore/pause', undefined]])

  await dragDown(40)
  await expect.poll(() => store.getters['PlaybackStore/isAudioPlaying']).toBe(true)
  const word = store.getters['PlaybackStore/getCurrentLocator'] ?? ''
  expect(getWordBox(word).left).toBeCloseTo(getBox('#para_2').left, 0)
  expect(getWordBox(word).top - getWordBox(getWords()[0] ?? '').top).toBe(40)
})

test('a dropped scrubber does not start the narration if the user pauses while the word times are loading', async () => {
  await showScrubber('2.0.1')
  const stopWaiting = store.subscribeAction({
    before: ({ type }) => {
      if (type !== 'PlaybackStore/preloadAlignment') return
      stopWaiting()
      void store.dispatch('PlaybackStore/pause')
    },
  })
  await dragDown(40)
  await whenPainted()
  expect(store.getters['PlaybackStore/isAudioPlaying']).toBe(false)
})

test('if the scrubber is dragged below the visible text, the text scrolls, and movements of the finger do not stop it', async () => {
  await showScrubber('2.0.1')
  document.body.style.height = '3000px'
  onTestFinished(() => document.body.removeAttribute('style'))
  const sendTouchEvent = (target: EventTarget, type: string, clientY: number) =>
    target.dispatchEvent(Object.assign(new Event(type, { bubbles: true, cancelable: true }), { clientY }))
  sendTouchEvent(getElement('.handle'), 'touchstart', getBox('.handle').top)
  const moveFingerAndGetScroll = () => {
    sendTouchEvent(window, 'touchmove', innerHeight + 10)
    return scrollY
  }
  await expect.poll(moveFingerAndGetScroll, { timeout: 2000 }).toBeGreaterThan(150)
  sendTouchEvent(window, 'touchcancel', innerHeight + 10)
})

test('dropping the scrubber between two paragraphs plays the lower one', async () => {
  const [upper, lower] = ['#para_2', '#para_3']
  await showScrubber('2.0.1')
  const gap = (getBox(upper).bottom + getBox(lower).top) / 2
  await dragDown(gap - getMiddle(getBox('.scrubber')))
  await expect.poll(() => store.getters['PlaybackStore/isAudioPlaying']).toBe(true)
  expect(store.getters['PlaybackStore/getCurrentLocator']).toMatch(/^3\.0\./)
})
