import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { h } from 'vue'
import { createStoreForTest } from '@/core/createStoreForTest'
import { mountForTest } from '@/layouts/mountForTest'
import SlideGroup from './SlideGroup.vue'

const ITEM_WIDTH = 100

/** Mounts a row of 20 items, of which 6 are visible. The language "fa" is written from right to left. */
async function mountRow(language = 'en', firstItem = 0, wheel = false) {
  const list = Array.from({ length: 20 }, (_, id) => ({ id }))
  const item = ({ index }: { index: number }) =>
    h('a', { href: `#item-${index}`, style: `display: block; width: ${ITEM_WIDTH}px; height: 50px` }, index)
  const onFirstItemChange = vi.fn()
  const slider = () =>
    h(
      SlideGroup,
      { list, lazyLoadItems: 4, firstItem, wheel, 'onUpdate:firstItem': onFirstItemChange },
      { item },
    )
  const frame = {
    dir: language === 'fa' ? 'rtl' : 'ltr',
    style: `width: ${ITEM_WIDTH * 6}px; margin: 50px`,
  }
  const { element } = await mountForTest(
    { render: () => h('div', frame, [h('style', `.slider-item { width: ${ITEM_WIDTH}px }`), slider()]) },
    { store: createStoreForTest({ ContextStore: { getters: { getSystemLanguage: () => language } } }) },
  )
  const host = element.querySelector<HTMLElement>('[dir]')!
  const scroller = host.querySelector<HTMLElement>('.slider-wrapper')!
  const getRenderedItems = () => [...host.querySelectorAll('a')].map((item) => Number(item.textContent))
  return { host, scroller, getRenderedItems, onFirstItemChange }
}

const range = (from: number, to: number) => Array.from({ length: to - from + 1 }, (_, at) => from + at)
const previous = page.getByLabelText('Previous group items')
const next = page.getByLabelText('Next group items')

test('only items near the visible ones are rendered, and the arrows scroll by as many items as are visible', async () => {
  const { host, scroller, getRenderedItems } = await mountRow()
  await expect.poll(getRenderedItems).toEqual(range(0, 9))
  expect(host.querySelectorAll('.slider-item')).toHaveLength(10)
  await expect.element(previous).not.toBeInTheDocument()

  await next.click()
  await expect.poll(() => scroller.scrollLeft).toBe(6 * ITEM_WIDTH)
  await expect.poll(getRenderedItems).toEqual(range(2, 15))
  await previous.click()
  await expect.poll(() => scroller.scrollLeft).toBe(0)
  await expect.poll(getRenderedItems).toEqual(range(0, 9))
})

test('the "next" arrow is shown until the last item is completely visible', async () => {
  const { host, scroller } = await mountRow('en', 13)
  host.style.width = `${ITEM_WIDTH * 6.7}px`
  scroller.scrollLeft = 13 * ITEM_WIDTH
  await next.click()
  await expect.poll(() => scroller.scrollLeft).toBe(13.3 * ITEM_WIDTH)
  await expect.element(next).not.toBeInTheDocument()
  await expect.element(previous).toBeVisible()
})

test('in a right-to-left interface, the row starts on the right', async () => {
  const { host, scroller, getRenderedItems } = await mountRow('fa')
  await expect.poll(getRenderedItems).toEqual(range(0, 9))
  const arrow = next.element().getBoundingClientRect()
  expect(arrow.left).toBeLessThan(host.getBoundingClientRect().left)
  await next.click()
  await expect.poll(() => scroller.scrollLeft).toBe(-6 * ITEM_WIDTH)
  const seventh = host.querySelector('[data-book-index="6"]')!
  expect(seventh.getBoundingClientRect().right).toBe(scroller.getBoundingClientRect().right)
})

test.each([
  ['en', 1],
  ['fa', -1],
])(
  'at first, the row shows the items from the index `firstItem` (language: %s)',
  async (language, direction) => {
    const { scroller, getRenderedItems, onFirstItemChange } = await mountRow(language, 12)
    await expect.poll(() => scroller.scrollLeft).toBe(direction * 12 * ITEM_WIDTH)
    await expect.poll(getRenderedItems).toEqual(range(8, 19))
    await previous.click()
    await expect.poll(() => onFirstItemChange.mock.lastCall).toEqual([6])
  },
)

test('a click or a key opens a link, but dragging the row does not', async () => {
  const { host, scroller } = await mountRow()
  const link = host.querySelector('a')!
  const sendMouseEvent = (type: string, clientX: number, detail = 1) =>
    link.dispatchEvent(new MouseEvent(type, { clientX, detail, bubbles: true, cancelable: true }))
  const opensLink = () => sendMouseEvent('click', 50)
  const opensLinkWithKey = () => sendMouseEvent('click', 0, 0)

  link.addEventListener('click', () => (location.hash = ''))
  sendMouseEvent('mousedown', 80)
  sendMouseEvent('mousemove', 80)
  sendMouseEvent('mouseup', 80)
  expect(opensLink()).toBe(true)

  sendMouseEvent('mousedown', 80)
  sendMouseEvent('mousemove', 50)
  sendMouseEvent('mouseup', 50)
  expect(scroller.scrollLeft).toBe(30)
  expect(opensLink()).toBe(false)
  expect(opensLinkWithKey()).toBe(true)
})

test.each([
  ['en', 1],
  ['fa', -1],
])(
  'with `wheel`, the mouse wheel scrolls the row, and at its ends the page (language: %s)',
  async (language, direction) => {
    const { scroller } = await mountRow(language, 0, true)
    /** Returns true if the event is left to the browser, which then scrolls the page. */
    const turnWheel = (deltaY: number, options?: WheelEventInit) =>
      scroller.dispatchEvent(new WheelEvent('wheel', { deltaY, cancelable: true, ...options }))
    expect(turnWheel(-50)).toBe(true)
    expect(turnWheel(50)).toBe(false)
    expect(scroller.scrollLeft).toBe(direction * 50)
    expect(turnWheel(50, { cancelable: false })).toBe(true)
    expect(scroller.scrollLeft).toBe(direction * 50)
    turnWheel(-50)
    expect(turnWheel(-50)).toBe(true)
  },
)
