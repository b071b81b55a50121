import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { h } from 'vue'
import { createStoreForTest } from '@/core/createStoreForTest'
import { mountForTest } from '@/layouts/mountForTest'
import SlideGroup from './SlideGroup.vue'

const ITEM_WIDTH = 100

/** Six of the items fit in. */
async function mountRow(language = 'en', firstItem = 0, wheel = false) {
  const list = Array.from({ length: 20 }, (_, id) => ({ id }))
  const item = ({ index }: { index: number }) =>
    h('a', { href: `#item-${index}`, style: `display: block; width: ${ITEM_WIDTH}px; height: 50px` }, index)
  const onMove = vi.fn()
  const slider = () =>
    h(SlideGroup, { list, lazyLoadItems: 4, firstItem, wheel, 'onUpdate:firstItem': onMove }, { item })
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
  const drawn = () => [...host.querySelectorAll('a')].map((item) => Number(item.textContent))
  return { host, scroller, drawn, onMove }
}

const range = (from: number, to: number) => Array.from({ length: to - from + 1 }, (_, at) => from + at)
const previous = page.getByLabelText('Previous group items')
const next = page.getByLabelText('Next group items')

test('draws what is near the visible part and moves by pages', async () => {
  const { host, scroller, drawn } = await mountRow()
  await expect.poll(drawn).toEqual(range(0, 9))
  expect(host.querySelectorAll('.slider-item')).toHaveLength(10)
  await expect.element(previous).not.toBeInTheDocument()

  await next.click()
  await expect.poll(() => scroller.scrollLeft).toBe(6 * ITEM_WIDTH)
  await expect.poll(drawn).toEqual(range(2, 15))
  await previous.click()
  await expect.poll(() => scroller.scrollLeft).toBe(0)
  await expect.poll(drawn).toEqual(range(0, 9))
})

test('the arrow stays until the last item is there as a whole', async () => {
  const { host, scroller } = await mountRow('en', 13)
  host.style.width = `${ITEM_WIDTH * 6.7}px`
  scroller.scrollLeft = 13 * ITEM_WIDTH
  await next.click()
  await expect.poll(() => scroller.scrollLeft).toBe(13.3 * ITEM_WIDTH)
  await expect.element(next).not.toBeInTheDocument()
  await expect.element(previous).toBeVisible()
})

test('runs from the right in a right-to-left interface', async () => {
  const { host, scroller, drawn } = await mountRow('fa')
  await expect.poll(drawn).toEqual(range(0, 9))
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
])('begins where it was left (%s)', async (language, direction) => {
  const { scroller, drawn, onMove } = await mountRow(language, 12)
  await expect.poll(() => scroller.scrollLeft).toBe(direction * 12 * ITEM_WIDTH)
  await expect.poll(drawn).toEqual(range(8, 19))
  await previous.click()
  await expect.poll(() => onMove.mock.lastCall).toEqual([6])
})

test('a link is followed by a click, not by a drag', async () => {
  const { host, scroller } = await mountRow()
  const link = host.querySelector('a')!
  const send = (type: string, clientX: number) =>
    link.dispatchEvent(new MouseEvent(type, { clientX, bubbles: true, cancelable: true }))
  const isFollowed = () => send('click', 50)

  link.addEventListener('click', () => (location.hash = ''))
  send('mousedown', 80)
  send('mousemove', 80)
  send('mouseup', 80)
  expect(isFollowed()).toBe(true)

  send('mousedown', 80)
  send('mousemove', 50)
  send('mouseup', 50)
  expect(scroller.scrollLeft).toBe(30)
  expect(isFollowed()).toBe(false)
})

test.each([
  ['en', 1],
  ['fa', -1],
])('the wheel moves a row that follows it, and at its end the page (%s)', async (language, direction) => {
  const { scroller } = await mountRow(language, 0, true)
  /** Whether the page is left to move. */
  const turn = (deltaY: number, options?: WheelEventInit) =>
    scroller.dispatchEvent(new WheelEvent('wheel', { deltaY, cancelable: true, ...options }))
  expect(turn(-50)).toBe(true)
  expect(turn(50)).toBe(false)
  expect(scroller.scrollLeft).toBe(direction * 50)
  expect(turn(50, { cancelable: false })).toBe(true)
  expect(scroller.scrollLeft).toBe(direction * 50)
  turn(-50)
  expect(turn(-50)).toBe(true)
})
