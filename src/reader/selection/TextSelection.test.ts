import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { h, nextTick, reactive, ref } from 'vue'
import { createStoreForTest } from '@/core/createStoreForTest'
import { mountForTest } from '@/layouts/mountForTest'
import { FeatureDetectorService } from '@/platform/FeatureDetectorService'
import type { SelectionEvent } from '@/reader/selection/SelectionEvent'
import {
  getWordCenter,
  getSelectedText,
  showSelectableTextForTest,
} from '@/reader/selection/showSelectableTextForTest'
import { InTextLocator } from '@/reader/text/LocatorModel'
import TextSelection from '@/reader/selection/TextSelection.vue'

type Point = ReturnType<typeof getWordCenter>

const props = reactive<{ task?: 'init' | 'resetSelection' }>({})
let unmount = () => {}
let events: SelectionEvent[] = []
const spoken = ref<string | null>(null)
const clearSelection = vi.fn()

const heardWords = () => document.querySelector('[aria-live]')?.textContent
const ranges = () =>
  events.flatMap((event) => (event.type === 'endSelection' ? [event.data.locator.serialize()] : []))

async function start({ hasTouchEvents = false, isIpad = false } = {}): Promise<void> {
  vi.spyOn(FeatureDetectorService, 'getDetections').mockResolvedValue({
    filesystem: true,
    indexDB: true,
    hasTouchEvents,
  })
  const text = Array.from({ length: 40 }, (_, index) => [index + 1, `The quick brown fox ${index + 1}`])
  const list = showSelectableTextForTest(Object.fromEntries(text)).firstElementChild!
  document.documentElement.classList.add('publication-scroll')
  const store = createStoreForTest({
    BookStore: { getters: { getTextByRangeLocator: () => (range) => `words ${range.serialize()}` } },
    ContextStore: { getters: { isIpad: () => isIpad } },
    PlaybackStore: {
      getters: { getCurrentLocator: () => spoken.value },
      actions: { pause: async () => undefined },
    },
    PublicationStore: {
      getters: {
        getAnimateScroll: () => null,
        getScrollElement: () => () => document.documentElement,
        getScrollElementSelector: () => 'html',
        getScrollListenerElement: () => () => window,
        getScrollClassName: () => 'publication-scroll',
        getThirdScreenLocator: () => () => new InTextLocator(4, 3),
      },
    },
    ReadingSettingsStore: {
      actions: { clearSelection: async (_store, delay?: number) => clearSelection(delay) },
    },
    WikiStore: { actions: { cancelAllRequests: async () => undefined } },
  })
  const selection = () =>
    h(TextSelection, {
      elementSelector: '.scroll',
      ignoredClassesForSelection: ['note'],
      task: props.task,
      onSelectionEvent: (event: SelectionEvent) => void events.push(event),
    })
  const mounted = await mountForTest({ render: selection }, { store })
  list.append(mounted.element)
  unmount = mounted.unmount
  await vi.advanceTimersByTimeAsync(0)
  // The text has come to rest.
  props.task = 'init'
  await nextTick()
}

const targetAt = ({ clientX, clientY }: Point) => document.elementFromPoint(clientX, clientY) ?? document.body

async function mouse(type: string, point: Point, buttons = 1): Promise<void> {
  targetAt(point).dispatchEvent(new MouseEvent(type, { ...point, buttons, bubbles: true, cancelable: true }))
  await vi.advanceTimersByTimeAsync(0)
}

async function touch(type: string, point: Point, target: Element = targetAt(point)): Promise<boolean> {
  const touches = [new Touch({ identifier: 1, target, ...point })]
  const now = type === 'touchend' ? { changedTouches: touches } : { touches, targetTouches: touches }
  const isFree = target.dispatchEvent(new TouchEvent(type, { ...now, bubbles: true, cancelable: true }))
  await vi.advanceTimersByTimeAsync(0)
  return isFree
}

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'performance'] })
  events = []
  spoken.value = null
  props.task = undefined
  clearSelection.mockReset()
})
afterEach(() => {
  unmount()
  scrollTo(0, 0)
  document.documentElement.classList.remove('publication-scroll')
  vi.useRealTimers()
  vi.restoreAllMocks()
})

test('a mouse press that lasts selects what it is drawn over', async () => {
  await start()
  await mouse('mousedown', getWordCenter(2, 'quick'))
  await mouse('mousemove', getWordCenter(2, 'brown'))
  expect(getSelectedText()).toBe('')
  await vi.advanceTimersByTimeAsync(200)
  await mouse('mousemove', getWordCenter(2, 'brown'))
  await mouse('mouseup', getWordCenter(2, 'brown'))
  expect(ranges()).toEqual(['2.3.13'])
  expect(heardWords()).toBe('')

  props.task = 'resetSelection'
  await nextTick()
  expect(getSelectedText()).toBe('')
})

test('a quick hand lets go before its press counts; a click only clears', async () => {
  await start()
  await mouse('mousedown', getWordCenter(2, 'quick'))
  await mouse('mousemove', getWordCenter(2, 'fox'))
  await mouse('mouseup', getWordCenter(2, 'fox'))
  await vi.advanceTimersByTimeAsync(1000)
  expect(ranges()).toEqual(['2.3.16'])
  expect(clearSelection).not.toHaveBeenCalled()

  const point = getWordCenter(3, 'quick')
  await mouse('mousedown', point)
  await mouse('mousemove', { ...point, clientX: point.clientX + 3 })
  await mouse('mouseup', point)
  await vi.advanceTimersByTimeAsync(1000)
  await mouse('mousemove', getWordCenter(3, 'fox'), 0)
  expect(clearSelection).toHaveBeenCalledOnce()
  expect(getSelectedText()).toBe('quick brown fox')

  await mouse('mousedown', { clientX: 300, clientY: 70 })
  await mouse('mousemove', point)
  await mouse('mouseup', point)
  expect(clearSelection).toHaveBeenCalledTimes(2)
})

test('a release that the page has missed ends the scrolling at the next move', async () => {
  await start()
  const word = getWordCenter(1, 'quick')
  await mouse('mousedown', word)
  await vi.advanceTimersByTimeAsync(200)
  await mouse('mousemove', { ...word, clientY: innerHeight - 20 })
  await vi.advanceTimersByTimeAsync(100)
  await mouse('mousemove', word, 0)
  await vi.advanceTimersByTimeAsync(1000)
  const top = scrollY
  expect(top).toBeGreaterThan(0)
  await vi.advanceTimersByTimeAsync(2000)
  expect(scrollY).toBe(top)
})

test('double clicks select one word after the other, and the next press draws', async () => {
  await start()
  for (const word of ['brown', 'quick']) {
    const point = getWordCenter(1, word)
    for (const type of ['mousedown', 'mouseup', 'mousedown', 'mouseup', 'dblclick']) await mouse(type, point)
    expect(getSelectedText()).toBe(word)
  }
  await mouse('mousedown', getWordCenter(1, 'quick'))
  await vi.advanceTimersByTimeAsync(200)
  await mouse('mousemove', getWordCenter(1, 'fox'))
  await mouse('mouseup', getWordCenter(1, 'fox'))
  expect(ranges().at(-1)).toBe('1.3.16')
})

test('a long press selects a word; a finger that moves before scrolls', async () => {
  await start({ hasTouchEvents: true })
  const point = getWordCenter(1, 'quick')
  await touch('touchstart', point)
  await vi.advanceTimersByTimeAsync(499)
  expect(await touch('touchmove', point)).toBe(true)
  await vi.advanceTimersByTimeAsync(1000)
  await touch('touchend', point)
  expect(ranges()).toEqual([])

  await touch('touchstart', point)
  await vi.advanceTimersByTimeAsync(500)
  expect(await touch('touchmove', point), 'the text scrolls as well').toBe(false)
  await touch('touchend', point)
  expect(ranges()).toEqual(['1.3.8'])
})

test('two taps select a word, one clears', async () => {
  await start({ hasTouchEvents: true })
  const point = getWordCenter(1, 'fox')
  await touch('touchstart', point)
  await touch('touchend', point)
  await vi.advanceTimersByTimeAsync(199)
  await touch('touchstart', point)
  await touch('touchend', point)
  expect(ranges()).toEqual(['1.13.16'])
  await vi.advanceTimersByTimeAsync(1000)
  expect(clearSelection).not.toHaveBeenCalled()

  await touch('touchstart', point)
  await touch('touchend', point)
  expect(getSelectedText()).toBe('')
  await vi.advanceTimersByTimeAsync(200)
  expect(clearSelection).toHaveBeenCalledExactlyOnceWith(0)
})

test('the text goes on scrolling while a finger rests at the edge with a handle', async () => {
  await start({ hasTouchEvents: true })
  const word = getWordCenter(1, 'quick')
  await touch('touchstart', word)
  await vi.advanceTimersByTimeAsync(500)
  await touch('touchend', word)

  const handle = document.querySelector('.end-border')!
  await touch('touchstart', word, handle)
  const edge = { clientX: word.clientX, clientY: innerHeight - 20 }
  const tops: number[] = []
  await touch('touchmove', edge, handle)
  for (let step = 0; step < 3; step += 1) {
    await vi.advanceTimersByTimeAsync(700)
    tops.push(scrollY)
  }
  await touch('touchend', edge, handle)
  await vi.advanceTimersByTimeAsync(1000)
  expect(tops.filter((top, index) => top > (tops[index - 1] ?? 0))).toHaveLength(3)
  expect(ranges().at(-1)).toMatch(/^1\.3--/)
})

async function pointer(pointerType: string, type: string, point: Point, target = targetAt(point)) {
  const hand = { pointerType, isPrimary: true, bubbles: true, cancelable: true }
  const isFree = target.dispatchEvent(new PointerEvent(type, { ...point, ...hand }))
  await vi.advanceTimersByTimeAsync(0)
  return isFree
}

test('on a tablet a finger that lifts over a toolbar ends its selection', async () => {
  await start({ hasTouchEvents: true, isIpad: true })
  const finger = pointer.bind(null, 'touch')
  await finger('pointerdown', getWordCenter(1, 'quick'))
  await vi.advanceTimersByTimeAsync(500)
  await finger('pointermove', getWordCenter(1, 'fox'))
  await finger('pointerup', getWordCenter(1, 'fox'), document.body)
  expect(ranges()).toEqual(['1.3.16'])
})

test('on a tablet a mouse selects and moves a handle; a finger is not heard as a mouse once more', async () => {
  await start({ hasTouchEvents: true, isIpad: true })
  const point = getWordCenter(1, 'quick')
  for (const [hand, words] of [
    ['touch', ''],
    ['mouse', 'quick'],
  ] as const) {
    for (const type of ['pointerdown', 'pointerup']) await pointer(hand, type, point)
    for (const type of ['mousedown', 'mouseup', 'dblclick']) await mouse(type, point)
    expect(getSelectedText()).toBe(words)
  }

  const handle = document.querySelector('.end-border')!.getBoundingClientRect()
  const knob = { clientX: handle.left + 1, clientY: handle.bottom - 1 }
  expect(await pointer('mouse', 'pointerdown', knob), 'mouse events follow').toBe(true)
  await mouse('mousedown', knob)
  await mouse('mousemove', getWordCenter(1, 'fox'))
  await mouse('mouseup', getWordCenter(1, 'fox'))
  expect(ranges().at(-1)).toBe('1.3.16')
})

async function press(...keys: string[]): Promise<void> {
  for (const name of keys) {
    const key = name.replace('Shift+', '')
    const event = { key, shiftKey: key !== name, bubbles: true, cancelable: true }
    document.body.dispatchEvent(new KeyboardEvent('keydown', event))
    document.body.dispatchEvent(new KeyboardEvent('keyup', event))
    await vi.advanceTimersByTimeAsync(0)
  }
}

test('keys select words, from the one in sight or where the voice is', async () => {
  await start()
  await press('ArrowRight')
  expect(getSelectedText()).toBe('')
  const steps = [
    ['Shift+ArrowLeft', 'quick'],
    ['Shift+ArrowRight', 'quick brown'],
    ['Shift+ArrowDown', 'quick brown fox 4The quick brown'],
    ['Shift+ArrowUp', 'quick brown'],
    ['Shift+ArrowLeft', 'quick'],
    ['Shift+ArrowLeft', 'The quick'],
    ['Shift+ArrowLeft', '3The quick'],
    ['ArrowUp', '2'],
    ['ArrowRight', 'The'],
    ['Enter', 'The'],
  ] as const
  for (const [key, text] of steps) {
    await press(key)
    expect(getSelectedText(), key).toBe(text)
    expect(heardWords()).toBe(`words ${ranges().at(-1)}`)
  }
  expect(ranges().at(-1)).toBe('3.0.3')

  // The selection has gone, and the voice has come to other words.
  for (const place of [null, '5.8.13']) {
    spoken.value = place
    props.task = 'resetSelection'
    await nextTick()
    expect(heardWords()).toBe('')
    props.task = 'init'
    await press('Shift+ArrowRight')
    expect(ranges().at(-1)).toBe(place ?? '3.0.3')
  }
})

test('the text follows the keys, and what is typed elsewhere selects nothing', async () => {
  await start()
  document.body.insertAdjacentHTML('beforeend', '<textarea></textarea>')
  const event = { key: 'ArrowRight', shiftKey: true, bubbles: true }
  document.querySelector('textarea')!.dispatchEvent(new KeyboardEvent('keydown', event))
  expect(getSelectedText()).toBe('')

  await press('Shift+ArrowRight', ...Array<string>(25).fill('ArrowDown'))
  expect(ranges().at(-1)).toBe('29.3.8')
  const { top, bottom } = document.querySelector('.book-text-selection')!.getBoundingClientRect()
  expect([top > 0, bottom < innerHeight]).toEqual([true, true])
})

test('nothing is heard of the text once the component has gone', async () => {
  await start()
  unmount()
  await mouse('mousedown', getWordCenter(1, 'quick'))
  await vi.advanceTimersByTimeAsync(1000)
  expect(events).toEqual([])
})
