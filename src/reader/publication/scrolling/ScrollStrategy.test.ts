/*
 * Checks which points and offsets the two scroll strategies report as visible, measured on a small
 * page with real layout. Each test starts with a scrolling element inside a page that is itself
 * scrolled to 100 px, so expected offsets include that position unless a test resets it. The last
 * test sends each strategy through JSON and the store, then compares the scroll element found on
 * both sides.
 */
import { beforeEach, describe, expect, test } from 'vitest'
import { createStoreForTest } from '@/core/createStoreForTest'
import { PublicationStore } from '@/reader/publication/PublicationStore'
import { createScrollStrategy } from '@/reader/publication/scrolling/createScrollStrategy'
import { ElementScrollConstants } from '@/reader/publication/scrolling/ElementScrollConstants'
import { HtmlScrollConstants } from '@/reader/publication/scrolling/HtmlScrollConstants'

const page = document.documentElement

beforeEach(() => {
  // Scroll elements are looked up by CSS class, so the root element needs one too.
  page.className = 'publication-scroll'
  document.body.innerHTML = `
    <div class="scroll" style="position: absolute; top: 30px; left: 0; width: 200px; height: 300px; overflow: auto">
      <div style="height: 3000px">
        <p style="margin: 0; font: 20px/100px monospace" id="para_1" data-before="0">Hello world</p>
        <p style="margin: 0; font: 20px/100px monospace" id="para_2" data-before="2">Second one</p>
      </div>
    </div>
    <div style="height: 5000px"></div>`
  scrollTo(0, 100)
})

describe('HtmlScrollConstants', () => {
  test('if the whole page scrolls, isPointInViewPort returns false under the toolbars, except in a preview', () => {
    const strategy = new HtmlScrollConstants()
    const isVisible = (y: number) => strategy.isPointInViewPort(10, y)
    const bottom = 100 + innerHeight - 48
    // `y` includes the scroll position, so the 64 px at the top of the window end at 164. Both
    // limits are exclusive.
    expect([164, 165, bottom - 1, bottom].map(isVisible)).toEqual([false, true, true, false])
    expect(strategy.isPointInViewPort(-1, 200)).toBe(false)
    strategy.setIsViewMode(true)
    expect([100, 101, 100 + innerHeight - 1].map(isVisible)).toEqual([false, true, true])
  })

  test('if the whole page scrolls, content offsets are measured from the top of the page', () => {
    const strategy = new HtmlScrollConstants()
    expect(strategy.getViewportRect()).toMatchObject({ x: 0, y: 64, height: innerHeight })
    // 10.4 + 100 gives 110 and 10.5 + 100 gives 111, because offsets are rounded to whole pixels.
    expect([10.4, 10.5].map((y) => strategy.getElementTopOffset(y))).toEqual([110, 111])
    expect(strategy.correctionForAbsPosition()).toBe(100)
  })
})

test('if the text scrolls in an element, isPointInViewPort returns false above and below its visible part', () => {
  // Undoes the scroll of `beforeEach`, which would put the element's top at -70 px instead of 30
  // px.
  scrollTo(0, 0)
  const strategy = new ElementScrollConstants()
  strategy.getScrollElement()!.scrollTop = 50
  const isVisible = (y: number) => strategy.isPointInViewPort(10, y)
  expect([50, 51, 349, 350].map(isVisible)).toEqual([false, true, true, false])
  expect(strategy.getElementTopOffset(40)).toBe(60)
  // The element ends at 330 px. A third of that is 110 px, in the second paragraph, which starts at 80 px.
  expect(strategy.getThirdScreenLocator().serialize()).toBe('2.0')
  strategy.setIsViewMode(true)
  // In a preview, the element's top of 30 px is added to both limits: 50 and 350 become 80 and
  // 380.
  expect([80, 81, 379, 380].map(isVisible)).toEqual([false, true, true, false])
})

test('a scroll strategy that was restored from JSON has its methods again', async () => {
  const store = createStoreForTest({ PublicationStore, ContextStore: { getters: { isIos12_4: () => true } } })
  await store.dispatch('PublicationStore/setPublicationScrollStategy')
  expect(store.getters['PublicationStore/isHtmlStrategy']).toBe(false)
  for (const name of ['onHtmlScroll', 'onElementScroll'] as const) {
    const strategy = createScrollStrategy(name)
    strategy.setIsViewMode(true)
    // `toJSON` returns text, so parsing it once gives a plain object that has the fields but no
    // methods.
    store.commit('PublicationStore/setScrollConstants', JSON.parse(strategy.toJSON()))
    await store.dispatch('PublicationStore/transformToClientData')
    expect(store.getters['PublicationStore/getScrollElement']()).toBe(strategy.getScrollElement())
    expect(store.getters['PublicationStore/isHtmlStrategy']).toBe(name === 'onHtmlScroll')
  }
})
