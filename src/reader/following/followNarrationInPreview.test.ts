import { afterEach, expect, test } from 'vitest'
import { createStoreForTest } from '@/core/createStoreForTest'
import { followNarrationInPreview, resetColumnShift } from '@/reader/following/followNarrationInPreview'
import { PublicationStore } from '@/reader/publication/PublicationStore'

/** Shows 20 paragraphs in a frame that is 300 px high, inside a long page. Each has two lines, 40 px high. */
async function openPreview({ isPageMode = false, isScrolling = false } = {}) {
  const style = 'font: 16px / 40px sans-serif; margin: 0; white-space: pre-line'
  const paragraphs = Array.from(
    { length: 20 },
    (_, index) => `<p id="para_${index + 1}" data-before="0" style="${style}">one\ntwo</p>`,
  )
  document.body.innerHTML = `
    <div style="height: 1000px"></div>
    <div class="book-scroll-block" style="position: relative; height: 300px; overflow: hidden">
      <div class="scroll list" style="position: relative; height: 100%; overflow: auto">${paragraphs.join('')}</div>
    </div>
    <div style="height: 3000px"></div>`
  const store = createStoreForTest({
    ContextStore: { getters: { getIsScrolling: () => isScrolling } },
    PublicationStore,
    ReadingSettingsStore: { getters: { getIsPageInDefaultScrollingMode: () => isPageMode } },
  })
  await store.dispatch('PublicationStore/setBookPreviewScrollStrategy')
  const frame = document.querySelector('.book-scroll-block')!
  return {
    column: document.querySelector<HTMLElement>('.scroll')!,
    resetShift: () => resetColumnShift(store),
    /** Scrolls the page until the frame is `top` px below the top of the window. */
    scrollPage: (top: number) => scrollBy(0, frame.getBoundingClientRect().top - top),
    /** Moves the narration to a word, and returns where that word is in the window, in px from the top. */
    speak(word: string, previousWord?: string): number {
      followNarrationInPreview(store, word, previousWord)
      const paragraph = document.getElementById(`para_${word.split('.')[0]}`)
      const lineTop = word.includes('.0.') ? 0 : 40
      return Math.round((paragraph?.getBoundingClientRect().top ?? NaN) + lineTop)
    },
  }
}

afterEach(() => {
  document.body.innerHTML = ''
  scrollTo(0, 0)
})

test('in line-by-line mode, every spoken line has the same position in the frame', async () => {
  const { speak, scrollPage, column } = await openPreview()
  scrollPage(100)
  const wordTop = speak('2.0.3')
  expect(speak('2.3.6', '2.0.3')).toBeCloseTo(wordTop, -1)
  scrollPage(90)
  expect(speak('3.0.3', '2.3.6')).toBeCloseTo(wordTop - 10, -1)
  expect(column.scrollTop).toBe(80)
})

test.each([
  ['the first line is behind the toolbar', '1.0.3', -100],
  ['the last line is below the window', '20.3.6', innerHeight - 120],
])(
  'a spoken line becomes visible even if the text cannot scroll far enough (%s)',
  async (_title, word, top) => {
    const { speak, scrollPage, resetShift, column } = await openPreview()
    scrollPage(top)
    const wordTop = speak(word)
    expect(wordTop).toBeGreaterThanOrEqual(64)
    expect(wordTop).toBeLessThan(innerHeight - 40)
    resetShift()
    expect(column.getBoundingClientRect().top).toBe(top)
  },
)

test('in page-by-page mode, the text does not move until the spoken word has left the frame', async () => {
  const { speak, scrollPage, column } = await openPreview({ isPageMode: true })
  scrollPage(100)
  speak('3.3.6', '3.0.3')
  expect(column.scrollTop).toBe(0)
  expect(speak('5.0.3', '4.3.6')).toBeCloseTo(100, -1)
})

test.each([
  ['invisible', -400, false],
  ['scrolling', 100, true],
])(
  'the text does not move while it is invisible or the user scrolls (%s)',
  async (_title, top, isScrolling) => {
    const { speak, scrollPage, column } = await openPreview({ isScrolling })
    scrollPage(top)
    speak('15.0.3', '14.3.6')
    expect([column.scrollTop, column.style.top]).toEqual([0, ''])
  },
)
