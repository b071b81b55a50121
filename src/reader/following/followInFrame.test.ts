import { afterEach, expect, test } from 'vitest'
import { createStoreForTest } from '@/core/createStoreForTest'
import { followInFrame, restoreColumn } from '@/reader/following/followInFrame'
import { PublicationStore } from '@/reader/publication/PublicationStore'

/** A frame of 300 px in a long page: 20 paragraphs of two lines, 40 px apart, with the words "one" and "two". */
async function openExcerpt({ isPageMode = false, isScrolling = false } = {}) {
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
    restore: () => restoreColumn(store),
    /** Puts the frame's top so many px below that of the window. */
    scrollPage: (top: number) => scrollBy(0, frame.getBoundingClientRect().top - top),
    /** Where the word then stands on the screen. */
    speak(word: string, before?: string): number {
      followInFrame(store, word, before)
      const paragraph = document.getElementById(`para_${word.split('.')[0]}`)
      const line = word.includes('.0.') ? 0 : 40
      return Math.round((paragraph?.getBoundingClientRect().top ?? NaN) + line)
    },
  }
}

afterEach(() => {
  document.body.innerHTML = ''
  scrollTo(0, 0)
})

test('line by line, the spoken word keeps its height in the frame, wherever the page has scrolled', async () => {
  const { speak, scrollPage, column } = await openExcerpt()
  scrollPage(100)
  const place = speak('2.0.3')
  expect(speak('2.3.6', '2.0.3')).toBeCloseTo(place, -1)
  scrollPage(90)
  expect(speak('3.0.3', '2.3.6')).toBeCloseTo(place - 10, -1)
  expect(column.scrollTop).toBe(80)
})

test.each([
  ['the toolbar hides the first line', '1.0.3', -100],
  ['the window ends above the last line', '20.3.6', innerHeight - 120],
])('while %s, the text comes to where it can be seen', async (_case, word, top) => {
  const { speak, scrollPage, restore, column } = await openExcerpt()
  scrollPage(top)
  const place = speak(word)
  expect(place).toBeGreaterThanOrEqual(64)
  expect(place).toBeLessThan(innerHeight - 40)
  restore()
  expect(column.getBoundingClientRect().top).toBe(top)
})

test('page by page, the text stays until a word has left the frame; then its line is the first', async () => {
  const { speak, scrollPage, column } = await openExcerpt({ isPageMode: true })
  scrollPage(100)
  speak('3.3.6', '3.0.3')
  expect(column.scrollTop).toBe(0)
  expect(speak('5.0.3', '4.3.6')).toBeCloseTo(100, -1)
})

test.each([
  ['nothing of the frame can be seen', -400, false],
  ['the reader scrolls the text himself', 100, true],
])('nothing moves while %s', async (_case, top, isScrolling) => {
  const { speak, scrollPage, column } = await openExcerpt({ isScrolling })
  scrollPage(top)
  speak('15.0.3', '14.3.6')
  expect([column.scrollTop, column.style.top]).toEqual([0, ''])
})
