/*
 * Checks the selection component from outside: mouse, touch, pointer and key events are dispatched
 * on rendered paragraphs, and the reported ranges and the highlighted text are compared with
 * expected values. `mountSelection` has to run first in a test, because it renders the text and
 * mounts the component with replaced store getters and actions. Time is simulated, so a test
 * advances the clock itself to get past the delays for holding, double taps and scrolling.
 */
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

/**
 * The render function reads `task` from this reactive object, so an assignment passes a new task
 * to the mounted component on the next tick.
 */
const props = reactive<{ task?: 'init' | 'resetSelection' }>({})
let unmount = () => {}
let events: SelectionEvent[] = []
/** The position of the spoken word. */
const spokenLocator = ref<string | null>(null)
/**
 * Records only the delay that the component passes to the store action. The mock removes no
 * highlight, so a test can tell what the component clears by itself.
 */
const clearSelection = vi.fn()

const getAnnouncedText = () => document.querySelector('[aria-live]')?.textContent
/** The ranges of all finished selections. */
const getRanges = () =>
  events.flatMap((event) => (event.type === 'endSelection' ? [event.data.locator.serialize()] : []))

async function mountSelection({ hasTouchEvents = false, isIpad = false } = {}): Promise<void> {
  vi.spyOn(FeatureDetectorService, 'getDetections').mockResolvedValue({
    filesystem: true,
    indexDB: true,
    hasTouchEvents,
  })
  // Locators count characters without spaces. In every paragraph, "The" is 0 to 3, "quick" 3 to 8,
  // "brown" 8 to 13 and "fox" 13 to 16, so `2.3.13` means "quick brown" in paragraph 2.
  const text = Array.from({ length: 40 }, (_, index) => [index + 1, `The quick brown fox ${index + 1}`])
  const list = showSelectableTextForTest(Object.fromEntries(text)).firstElementChild!
  document.documentElement.classList.add('publication-scroll')
  const store = createStoreForTest({
    BookStore: { getters: { getTextByRangeLocator: () => (range) => `words ${range.serialize()}` } },
    ContextStore: { getters: { isIpad: () => isIpad } },
    PlaybackStore: {
      getters: { getCurrentLocator: () => spokenLocator.value },
      actions: { pause: async () => undefined },
    },
    PublicationStore: {
      getters: {
        getAnimateScroll: () => null,
        getScrollElement: () => () => document.documentElement,
        getScrollElementSelector: () => 'html',
        getScrollListenerElement: () => () => window,
        getScrollClassName: () => 'publication-scroll',
        // A selection with the keys starts here if there is neither an earlier selection nor a
        // spoken word: paragraph 4, offset 3, which is the word "quick".
        getThirdScreenLocator: () => () => new InTextLocator(4, 3),
      },
    },
    ReadingSettingsStore: {
      actions: { clearSelection: async (_store, delay?: number) => clearSelection(delay) },
    },
    WikiStore: { actions: { cancelAllRequests: async () => undefined } },
  })
  const render = () =>
    h(TextSelection, {
      elementSelector: '.scroll',
      ignoredClassesForSelection: ['note'],
      task: props.task,
      onSelectionEvent: (event: SelectionEvent) => void events.push(event),
    })
  const mounted = await mountForTest({ render }, { store })
  // The engine looks for the handles inside the `.scroll` container, so the component's element
  // has to be moved into the list.
  list.append(mounted.element)
  unmount = mounted.unmount
  await vi.advanceTimersByTimeAsync(0)
  // The text is stable.
  props.task = 'init'
  await nextTick()
}

const getElementAt = ({ clientX, clientY }: Point) =>
  document.elementFromPoint(clientX, clientY) ?? document.body

async function sendMouseEvent(type: string, point: Point, buttons = 1): Promise<void> {
  getElementAt(point).dispatchEvent(
    new MouseEvent(type, { ...point, buttons, bubbles: true, cancelable: true }),
  )
  await vi.advanceTimersByTimeAsync(0)
}

/** Returns false if the event was cancelled. */
async function sendTouchEvent(
  type: string,
  point: Point,
  target: Element = getElementAt(point),
): Promise<boolean> {
  const touches = [new Touch({ identifier: 1, target, ...point })]
  // A lifted finger is listed only in `changedTouches`, as in a real browser, so code that reads
  // `touches` finds none at the end.
  const eventTouches = type === 'touchend' ? { changedTouches: touches } : { touches, targetTouches: touches }
  const isNotCanceled = target.dispatchEvent(
    new TouchEvent(type, { ...eventTouches, bubbles: true, cancelable: true }),
  )
  await vi.advanceTimersByTimeAsync(0)
  return isNotCanceled
}

beforeEach(() => {
  // `performance` has to advance together with the timeouts, because otherwise durations measured
  // with it would not match the simulated delays.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'performance'] })
  events = []
  spokenLocator.value = null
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

test('holding the mouse button and dragging selects text', async () => {
  await mountSelection()
  await sendMouseEvent('mousedown', getWordCenter(2, 'quick'))
  await sendMouseEvent('mousemove', getWordCenter(2, 'brown'))
  // The press has not lasted long enough yet, so the move highlights nothing. After 200 ms, the
  // same move extends the selection.
  expect(getSelectedText()).toBe('')
  await vi.advanceTimersByTimeAsync(200)
  await sendMouseEvent('mousemove', getWordCenter(2, 'brown'))
  await sendMouseEvent('mouseup', getWordCenter(2, 'brown'))
  expect(getRanges()).toEqual(['2.3.13'])
  expect(getAnnouncedText()).toBe('')

  props.task = 'resetSelection'
  await nextTick()
  expect(getSelectedText()).toBe('')
})

test('a quick drag selects text, too, but a click only clears the selection', async () => {
  await mountSelection()
  await sendMouseEvent('mousedown', getWordCenter(2, 'quick'))
  await sendMouseEvent('mousemove', getWordCenter(2, 'fox'))
  // The button is released before the 200 ms are over. The distance between the words is enough to
  // make this a selection.
  await sendMouseEvent('mouseup', getWordCenter(2, 'fox'))
  await vi.advanceTimersByTimeAsync(1000)
  expect(getRanges()).toEqual(['2.3.16'])
  expect(clearSelection).not.toHaveBeenCalled()

  const point = getWordCenter(3, 'quick')
  await sendMouseEvent('mousedown', point)
  // A movement of 3 px still counts as a click. The later move without a button must not extend
  // anything either.
  await sendMouseEvent('mousemove', { ...point, clientX: point.clientX + 3 })
  await sendMouseEvent('mouseup', point)
  await vi.advanceTimersByTimeAsync(1000)
  await sendMouseEvent('mousemove', getWordCenter(3, 'fox'), 0)
  expect(clearSelection).toHaveBeenCalledOnce()
  // The old text in paragraph 2 is still highlighted, because after a click the component leaves
  // the removal to the store action, which is mocked here.
  expect(getSelectedText()).toBe('quick brown fox')

  await sendMouseEvent('mousedown', { clientX: 300, clientY: 70 })
  await sendMouseEvent('mousemove', point)
  await sendMouseEvent('mouseup', point)
  expect(clearSelection).toHaveBeenCalledTimes(2)
})

test('if the page has missed the release of the mouse button, the next mouse move stops the scrolling', async () => {
  await mountSelection()
  const word = getWordCenter(1, 'quick')
  await sendMouseEvent('mousedown', word)
  await vi.advanceTimersByTimeAsync(200)
  await sendMouseEvent('mousemove', { ...word, clientY: innerHeight - 20 })
  await vi.advanceTimersByTimeAsync(100)
  // No button is held any more, although no `mouseup` event was sent. The wait after it lets a
  // scroll step that is already running finish, so `top` must be final from then on.
  await sendMouseEvent('mousemove', word, 0)
  await vi.advanceTimersByTimeAsync(1000)
  const top = scrollY
  expect(top).toBeGreaterThan(0)
  await vi.advanceTimersByTimeAsync(2000)
  expect(scrollY).toBe(top)
})

test('double clicks select single words, and dragging then selects several', async () => {
  await mountSelection()
  for (const word of ['brown', 'quick']) {
    const point = getWordCenter(1, word)
    // A browser sends the events of a double click in this order. The second word is chosen while
    // the first is still selected.
    for (const type of ['mousedown', 'mouseup', 'mousedown', 'mouseup', 'dblclick'])
      await sendMouseEvent(type, point)
    expect(getSelectedText()).toBe(word)
  }
  await sendMouseEvent('mousedown', getWordCenter(1, 'quick'))
  await vi.advanceTimersByTimeAsync(200)
  await sendMouseEvent('mousemove', getWordCenter(1, 'fox'))
  await sendMouseEvent('mouseup', getWordCenter(1, 'fox'))
  expect(getRanges().at(-1)).toBe('1.3.16')
})

test('a long press selects a word, but a finger that moves earlier scrolls the text', async () => {
  await mountSelection({ hasTouchEvents: true })
  const point = getWordCenter(1, 'quick')
  await sendTouchEvent('touchstart', point)
  // This is one millisecond before the long press counts. The move is not cancelled, so the
  // browser may scroll, and the wait that follows must not complete the long press.
  await vi.advanceTimersByTimeAsync(499)
  expect(await sendTouchEvent('touchmove', point)).toBe(true)
  await vi.advanceTimersByTimeAsync(1000)
  await sendTouchEvent('touchend', point)
  expect(getRanges()).toEqual([])

  await sendTouchEvent('touchstart', point)
  await vi.advanceTimersByTimeAsync(500)
  expect(await sendTouchEvent('touchmove', point), 'the browser does not scroll').toBe(false)
  await sendTouchEvent('touchend', point)
  expect(getRanges()).toEqual(['1.3.8'])
})

test('a double tap selects a word, and a single tap clears the selection', async () => {
  await mountSelection({ hasTouchEvents: true })
  const point = getWordCenter(1, 'fox')
  await sendTouchEvent('touchstart', point)
  await sendTouchEvent('touchend', point)
  await vi.advanceTimersByTimeAsync(199)
  await sendTouchEvent('touchstart', point)
  await sendTouchEvent('touchend', point)
  expect(getRanges()).toEqual(['1.13.16'])
  // The first tap must not clear the selection afterwards, so the second one has to prevent its
  // delayed action.
  await vi.advanceTimersByTimeAsync(1000)
  expect(clearSelection).not.toHaveBeenCalled()

  await sendTouchEvent('touchstart', point)
  await sendTouchEvent('touchend', point)
  // The highlight disappears at once, but the store action waits until no second tap can follow.
  // It then gets the delay 0.
  expect(getSelectedText()).toBe('')
  await vi.advanceTimersByTimeAsync(200)
  expect(clearSelection).toHaveBeenCalledExactlyOnceWith(0)
})

test('the text keeps scrolling while the user holds a handle at the edge of the screen', async () => {
  await mountSelection({ hasTouchEvents: true })
  const word = getWordCenter(1, 'quick')
  await sendTouchEvent('touchstart', word)
  await vi.advanceTimersByTimeAsync(500)
  await sendTouchEvent('touchend', word)

  const handle = document.querySelector('.end-border')!
  // Touch events keep going to the element where the touch began, so the handle stays the target
  // even when the finger has left it.
  await sendTouchEvent('touchstart', word, handle)
  const edge = { clientX: word.clientX, clientY: innerHeight - 20 }
  const tops: number[] = []
  await sendTouchEvent('touchmove', edge, handle)
  for (let step = 0; step < 3; step += 1) {
    await vi.advanceTimersByTimeAsync(700)
    tops.push(scrollY)
  }
  await sendTouchEvent('touchend', edge, handle)
  await vi.advanceTimersByTimeAsync(1000)
  // Counts the steps that end lower than the step before, starting from 0. Positions such as 200,
  // 400 and 400 would give 2, so 3 means that the text moved in each interval, although the finger
  // was still.
  expect(tops.filter((top, index) => top > (tops[index - 1] ?? 0))).toHaveLength(3)
  // The end depends on the height of the window, so only the start is checked. `--` separates two
  // different paragraphs.
  expect(getRanges().at(-1)).toMatch(/^1\.3--/)
})

/** Returns false if the event was cancelled. */
async function sendPointerEvent(
  pointerType: string,
  type: string,
  point: Point,
  target = getElementAt(point),
) {
  const options = { pointerType, isPrimary: true, bubbles: true, cancelable: true }
  const isNotCanceled = target.dispatchEvent(new PointerEvent(type, { ...point, ...options }))
  await vi.advanceTimersByTimeAsync(0)
  return isNotCanceled
}

test('on an iPad, lifting the finger over a toolbar ends the selection', async () => {
  await mountSelection({ hasTouchEvents: true, isIpad: true })
  const sendFingerEvent = sendPointerEvent.bind(null, 'touch')
  await sendFingerEvent('pointerdown', getWordCenter(1, 'quick'))
  await vi.advanceTimersByTimeAsync(500)
  await sendFingerEvent('pointermove', getWordCenter(1, 'fox'))
  // With the body as its target, the event does not pass through the text, so a listener on the
  // text alone would miss it.
  await sendFingerEvent('pointerup', getWordCenter(1, 'fox'), document.body)
  expect(getRanges()).toEqual(['1.3.16'])
})

test('on an iPad, a mouse can select text and drag a handle, but mouse events after a touch are ignored', async () => {
  await mountSelection({ hasTouchEvents: true, isIpad: true })
  const point = getWordCenter(1, 'quick')
  for (const [pointerType, text] of [
    ['touch', ''],
    ['mouse', 'quick'],
  ] as const) {
    // Both rounds send the same mouse events. Only the pointer type before them shows whether they
    // come from a mouse or were derived by the browser from a touch.
    for (const type of ['pointerdown', 'pointerup']) await sendPointerEvent(pointerType, type, point)
    for (const type of ['mousedown', 'mouseup', 'dblclick']) await sendMouseEvent(type, point)
    expect(getSelectedText()).toBe(text)
  }

  const handle = document.querySelector('.end-border')!.getBoundingClientRect()
  // This is one pixel inside the lower left corner of the handle, so that `elementFromPoint` finds
  // the handle.
  const knob = { clientX: handle.left + 1, clientY: handle.bottom - 1 }
  expect(await sendPointerEvent('mouse', 'pointerdown', knob), 'the browser sends mouse events, too').toBe(
    true,
  )
  await sendMouseEvent('mousedown', knob)
  await sendMouseEvent('mousemove', getWordCenter(1, 'fox'))
  await sendMouseEvent('mouseup', getWordCenter(1, 'fox'))
  expect(getRanges().at(-1)).toBe('1.3.16')
})

async function pressKeys(...keys: string[]): Promise<void> {
  for (const name of keys) {
    // "Shift+ArrowLeft" becomes the key "ArrowLeft". The result differs from the name, which sets
    // `shiftKey`. For "ArrowUp" both are equal, so it stays false.
    const key = name.replace('Shift+', '')
    const event = { key, shiftKey: key !== name, bubbles: true, cancelable: true }
    document.body.dispatchEvent(new KeyboardEvent('keydown', event))
    document.body.dispatchEvent(new KeyboardEvent('keyup', event))
    await vi.advanceTimersByTimeAsync(0)
  }
}

test('the arrow keys select words, starting at the last visible selection or the spoken word', async () => {
  await mountSelection()
  await pressKeys('ArrowRight')
  expect(getSelectedText()).toBe('')
  // With Shift, the start word "quick" in paragraph 4 stays and the other end moves: down adds the
  // rest of paragraph 4 and paragraph 5 up to "brown", and left past "The" reaches the number at
  // the end of paragraph 3. Without Shift, a single word is selected, one line above or one word
  // after that moving end.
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
    await pressKeys(key)
    expect(getSelectedText(), key).toBe(text)
    expect(getAnnouncedText()).toBe(`words ${getRanges().at(-1)}`)
  }
  expect(getRanges().at(-1)).toBe('3.0.3')

  // The selection was cleared. In the second case, the narration has moved on since then.
  for (const locator of [null, '5.8.13']) {
    // With null, the range selected last, `3.0.3`, comes back. A new spoken word takes its place,
    // so the second round expects "brown" in paragraph 5.
    spokenLocator.value = locator
    props.task = 'resetSelection'
    await nextTick()
    expect(getAnnouncedText()).toBe('')
    props.task = 'init'
    await pressKeys('Shift+ArrowRight')
    expect(getRanges().at(-1)).toBe(locator ?? '3.0.3')
  }
})

test('keys that are pressed in a text field select nothing', async () => {
  await mountSelection()
  document.body.insertAdjacentHTML('beforeend', '<textarea></textarea>')
  const event = { key: 'ArrowRight', shiftKey: true, bubbles: true }
  document.querySelector('textarea')!.dispatchEvent(new KeyboardEvent('keydown', event))
  expect(getSelectedText()).toBe('')
})

test('the text scrolls to the word that the keys select', async () => {
  await mountSelection()
  await pressKeys('Shift+ArrowRight', ...Array<string>(25).fill('ArrowDown'))
  // The first key selects "quick" in paragraph 4, and each of the 25 others moves one paragraph
  // down, which leads to paragraph 29.
  expect(getRanges().at(-1)).toBe('29.3.8')
  const { top, bottom } = document.querySelector('.book-text-selection')!.getBoundingClientRect()
  expect([top > 0, bottom < innerHeight]).toEqual([true, true])
})

test('an unmounted component ignores mouse events', async () => {
  await mountSelection()
  unmount()
  await sendMouseEvent('mousedown', getWordCenter(1, 'quick'))
  // The wait is longer than the 200 ms after which a held button would start a selection.
  await vi.advanceTimersByTimeAsync(1000)
  expect(events).toEqual([])
})
