/*
 * Drives the selection engine directly, without the component that recognises the gestures, so no
 * delays are involved. Mouse events are dispatched in the document first, which sets their target
 * and runs the listeners of the handles. Presses on the text and movements are then passed to the
 * engine. `showText` renders the paragraphs and creates a new engine, so it must run before the
 * other helpers.
 */
import { beforeEach, expect, test } from 'vitest'
import {
  getWordCenter,
  getSelectedText,
  showSelectableTextForTest,
} from '@/reader/selection/showSelectableTextForTest'
import { TextSelectionEngine } from '@/reader/selection/TextSelectionEngine'

type Point = ReturnType<typeof getWordCenter>

let engine: TextSelectionEngine

const getParagraphText = (number: number) => document.getElementById(`para_${number}`)!.textContent
const getRange = () => engine.decoratedLocator?.serialize()

function sendMouseEvent(type: string, point: Point, target?: Element | null): MouseEvent {
  const event = new MouseEvent(type, { ...point, bubbles: true, cancelable: true })
  const eventTarget = target ?? document.elementFromPoint(point.clientX, point.clientY) ?? document.body
  eventTarget.dispatchEvent(event)
  return event
}

/**
 * The same event goes to both methods, so `startSelection` uses the word that `setStartPosition`
 * has found and does not search again.
 */
function startSelection(point: Point): void {
  const event = sendMouseEvent('mousedown', point)
  engine.setStartPosition(event)
  engine.startSelection(event)
}

const moveTo = (point: Point, target?: Element | null) =>
  engine.addHighlightByEvent(sendMouseEvent('mousemove', point, target))

function showText(paragraphs: Record<number, string>): void {
  const list = showSelectableTextForTest(paragraphs).firstElementChild!
  list.insertAdjacentHTML(
    'beforeend',
    `<div style="position: absolute; top: 0; left: 0">
      <div class="start-border" style="position: absolute; width: 10px; display: none"></div>
      <div class="end-border" style="position: absolute; width: 10px; display: none"></div>
    </div>`,
  )
  engine = new TextSelectionEngine('.scroll')
  // Has to come after the handles were inserted, because it searches the container for them and
  // adds their listeners.
  engine.reinitBorders()
}

// Locators do not count spaces, not even the double one: "quick" is 3 to 8, "brown" 8 to 13 and
// "fox" 13 to 16.
beforeEach(() => showText({ 12: 'The quick  brown fox', 13: 'jumps over the dog' }))

test('dragging selects whole words, and a handle moves one end of the selection', () => {
  const text = getParagraphText(12)
  startSelection(getWordCenter(12, 'quick'))
  moveTo(getWordCenter(12, 'brown'))
  expect(engine.complete().locator?.serialize()).toBe('12.3.13')
  expect(getSelectedText()).toBe('quick  brown')
  expect(getParagraphText(12)).toBe(text)

  // The pointer leaves the handle immediately and moves above the point where the selection started.
  const { clientX, clientY } = getWordCenter(12, 'fox')
  sendMouseEvent('mousedown', { clientX, clientY }, engine.endBorder)
  moveTo({ clientX, clientY: clientY - 5 })
  expect(engine.complete()).toMatchObject({ selectionMode: 'border' })
  expect(getRange()).toBe('12.3.16')
  expect(getSelectedText()).toBe('quick  brown fox')

  // The knob of the start handle is below the line of text that the user selects.
  const knobY = engine.startBorder!.getBoundingClientRect().bottom + 8
  // The press is 8 px below the handle and is clamped to 3 px inside it, which gives a drag offset
  // of -11 px. The engine adds this offset to later positions, so a move at the height of the knob
  // still finds "The" in the line above.
  sendMouseEvent('mousedown', { clientX, clientY: knobY }, engine.startBorder)
  moveTo({ ...getWordCenter(12, 'The'), clientY: knobY })
  engine.complete()
  expect(getRange()).toBe('12.0.16')

  engine.resetSelection()
  expect([getSelectedText(), getRange(), engine.endBorder?.style.display]).toEqual(['', undefined, 'none'])
  expect(getParagraphText(12)).toBe(text)
})

/** Returns a point `distance` px below the centre of a word. */
function getPointBelow(paraNumber: number, word: string, distance = 5): Point {
  const { clientX, clientY } = getWordCenter(paraNumber, word)
  return { clientX, clientY: clientY + distance }
}

// The points are functions, because words can only be measured after `beforeEach` has rendered
// them. In paragraph 13, "jumps" is 0 to 5 and "over" 5 to 9, so `12.8--13.9` runs from "brown" to
// "over". The start word stays selected in both directions: moving left to "The" gives `12.0.13`,
// which still ends after "brown".
test.each<[string, () => Point[], string]>([
  ['to a later paragraph', () => [getWordCenter(13, 'over')], '12.8--13.9'],
  [
    'and reduced to that word again',
    () => [getWordCenter(13, 'over'), getPointBelow(12, 'brown')],
    '12.8.13',
  ],
  [
    'to the left, with small movements up and down',
    () => [getPointBelow(12, 'fox'), getPointBelow(12, 'quick', 2), getPointBelow(12, 'The', -2)],
    '12.0.13',
  ],
  ['down and to the left', () => [getPointBelow(12, 'fox'), getWordCenter(13, 'jumps')], '12.8--13.5'],
  ['into the gap between paragraphs', () => [getPointBelow(12, 'fox', 30)], '12.8.16'],
])('a selection that starts at "brown" can be extended %s', (_title, points, range) => {
  startSelection(getWordCenter(12, 'brown'))
  points().forEach((point) => moveTo(point))
  expect(getRange()).toBe(range)
})

test('a press on selected text starts a new selection at the pressed word', () => {
  startSelection(getWordCenter(12, 'The'))
  moveTo(getWordCenter(12, 'fox'))
  engine.complete()
  // The pressed element belongs to the old highlight, which `startSelection` removes. The word was
  // found before that.
  startSelection(getWordCenter(12, 'quick'))
  expect(getSelectedText()).toBe('')
  moveTo(getWordCenter(12, 'brown'))
  expect(getRange()).toBe('12.3.13')
})

test('a press next to the paragraphs starts no selection', () => {
  startSelection(getWordCenter(12, 'quick'))
  moveTo(getWordCenter(12, 'quick'))
  engine.complete()
  // The engine removes the old highlight before it throws, and `isActive` keeps the value false
  // that `complete` has set.
  expect(() => startSelection({ clientX: 300, clientY: innerHeight - 5 })).toThrow('unselectableElements')
  expect(engine).toMatchObject({ isActive: false, clickedOutsidePara: true })
  expect(getSelectedText()).toBe('')
})

test('the handles are at the start and end of the selection, also in text from right to left', () => {
  showText({ 1: 'Read this', 2: 'שלום לכולם' })
  startSelection(getWordCenter(1, 'this'))
  moveTo(getWordCenter(2, 'שלום'))
  const spans = [...document.querySelectorAll('.book-text-selection')].map((span) =>
    span.getBoundingClientRect(),
  )
  const [start, end] = [engine.startBorder!, engine.endBorder!]
  expect([start.dir, end.dir]).toEqual(['ltr', 'rtl'])
  expect(start.getBoundingClientRect()).toMatchObject({ left: spans[0]!.left, top: spans[0]!.top })
  // In text from right to left, a selection ends at the left side of its last word, so the end
  // handle stands there.
  expect(end.getBoundingClientRect()).toMatchObject({ left: spans.at(-1)!.left, top: spans.at(-1)!.top })
})

test('a selection whose start is not rendered can be extended, and its start is highlighted again later', () => {
  startSelection(getWordCenter(12, 'brown'))
  moveTo(getWordCenter(13, 'jumps'))
  const [first] = document.querySelectorAll('.item')
  const markup = first!.outerHTML
  // The range is stored as locators, so it survives the removal of its first paragraph. Only the
  // rest of it can still be highlighted.
  first!.remove()
  engine.updateHighlight()
  expect(getSelectedText()).toBe('jumps')
  moveTo(getWordCenter(13, 'over'))
  expect(getRange()).toBe('12.8--13.9')
  // The copied markup still contains the highlight spans. They are stripped, so that the engine
  // has to highlight the paragraph again.
  document.querySelector('.item')!.insertAdjacentHTML('beforebegin', markup.replace(/<\/?span[^>]*>/g, ''))
  engine.updateHighlight()
  expect(getSelectedText()).toBe('brown foxjumps over')
})

test('adding a word to a long selection changes no more elements than adding it to a short one', () => {
  const words = Array.from({ length: 1001 }, (_, index) => `w${index}`)
  showText({ 1: words.join(' ') })
  document.querySelector<HTMLElement>('.scroll')!.style.font = '8px/9px monospace'
  function countChanges(from: string, to: string): number {
    const records: MutationRecord[] = []
    startSelection(getWordCenter(1, 'w0'))
    moveTo(getWordCenter(1, from))
    // Observes only after the first range was selected, so that just the added word is counted.
    // This function runs without a pause in which the observer's callback could be called, so
    // `takeRecords` fetches the records.
    const observer = new MutationObserver((list) => records.push(...list))
    observer.observe(document.getElementById('para_1')!, { childList: true, subtree: true })
    moveTo(getWordCenter(1, to))
    records.push(...observer.takeRecords())
    observer.disconnect()
    engine.resetSelection()
    return records.reduce(
      (sum, { addedNodes, removedNodes }) => sum + addedNodes.length + removedNodes.length,
      0,
    )
  }
  const shortSelectionChanges = countChanges('w1', 'w2')
  expect(shortSelectionChanges).toBeGreaterThan(0)
  // If the engine highlighted the whole range again for each movement, this number would grow with
  // the length of the selection.
  expect(countChanges('w999', 'w1000')).toBe(shortSelectionChanges)
})
