import { beforeEach, describe, expect, test } from 'vitest'
import {
  getWordCenter,
  getSelectedText,
  showSelectableTextForTest,
} from '@/reader/selection/showSelectableTextForTest'
import { TextSelectionEngine } from '@/reader/selection/TextSelectionEngine'

type Point = ReturnType<typeof getWordCenter>

let engine: TextSelectionEngine

const textOf = (number: number) => document.getElementById(`para_${number}`)!.textContent
const current = () => engine.decoratedLocator?.serialize()

function send(type: string, point: Point, target?: Element | null): MouseEvent {
  const event = new MouseEvent(type, { ...point, bubbles: true, cancelable: true })
  const receiver = target ?? document.elementFromPoint(point.clientX, point.clientY) ?? document.body
  receiver.dispatchEvent(event)
  return event
}

function press(point: Point): void {
  const event = send('mousedown', point)
  engine.setStartPosition(event)
  engine.startSelection(event)
}

const move = (point: Point, target?: Element | null) =>
  engine.addHighlightByEvent(send('mousemove', point, target))

function show(paragraphs: Record<number, string>): void {
  const list = showSelectableTextForTest(paragraphs).firstElementChild!
  list.insertAdjacentHTML(
    'beforeend',
    `<div style="position: absolute; top: 0; left: 0">
      <div class="start-border" style="position: absolute; width: 10px; display: none"></div>
      <div class="end-border" style="position: absolute; width: 10px; display: none"></div>
    </div>`,
  )
  engine = new TextSelectionEngine('.scroll')
  engine.reinitBorders()
}

beforeEach(() => show({ 12: 'The quick  brown fox', 13: 'jumps over the dog' }))

test('a drag selects whole words, and a handle moves one end', () => {
  const text = textOf(12)
  press(getWordCenter(12, 'quick'))
  move(getWordCenter(12, 'brown'))
  expect(engine.complete().locator?.serialize()).toBe('12.3.13')
  expect(getSelectedText()).toBe('quick  brown')
  expect(textOf(12)).toBe(text)

  // The hand leaves the handle at once and moves above the height of the first press.
  const { clientX, clientY } = getWordCenter(12, 'fox')
  send('mousedown', { clientX, clientY }, engine.endBorder)
  move({ clientX, clientY: clientY - 5 })
  expect(engine.complete()).toMatchObject({ selectionMode: 'border' })
  expect(current()).toBe('12.3.16')
  expect(getSelectedText()).toBe('quick  brown fox')

  // The knob hangs below the line that the hand means.
  const below = engine.startBorder!.getBoundingClientRect().bottom + 8
  send('mousedown', { clientX, clientY: below }, engine.startBorder)
  move({ ...getWordCenter(12, 'The'), clientY: below })
  engine.complete()
  expect(current()).toBe('12.0.16')

  engine.resetSelection()
  expect([getSelectedText(), current(), engine.endBorder?.style.display]).toEqual(['', undefined, 'none'])
  expect(textOf(12)).toBe(text)
})

describe('from "brown" by way of other words', () => {
  const below = (paraNumber: number, word: string, shift = 5): Point => {
    const { clientX, clientY } = getWordCenter(paraNumber, word)
    return { clientX, clientY: clientY + shift }
  }
  test.each<[string, () => Point[], string]>([
    ['to a later paragraph', () => [getWordCenter(13, 'over')], '12.8--13.9'],
    ['back to itself', () => [getWordCenter(13, 'over'), below(12, 'brown')], '12.8.13'],
    [
      'to the left, wavering',
      () => [below(12, 'fox'), below(12, 'quick', 2), below(12, 'The', -2)],
      '12.0.13',
    ],
    ['down and to the left', () => [below(12, 'fox'), getWordCenter(13, 'jumps')], '12.8--13.5'],
    ['into the gap between paragraphs', () => [below(12, 'fox', 30)], '12.8.16'],
  ])('%s', (_name, points, range) => {
    press(getWordCenter(12, 'brown'))
    points().forEach((point) => move(point))
    expect(current()).toBe(range)
  })
})

test('a press on selected words begins anew, though the old paint takes its element away', () => {
  press(getWordCenter(12, 'The'))
  move(getWordCenter(12, 'fox'))
  engine.complete()
  press(getWordCenter(12, 'quick'))
  expect(getSelectedText()).toBe('')
  move(getWordCenter(12, 'brown'))
  expect(current()).toBe('12.3.13')
})

test('a press beside the paragraphs starts nothing', () => {
  press(getWordCenter(12, 'quick'))
  move(getWordCenter(12, 'quick'))
  engine.complete()
  expect(() => press({ clientX: 300, clientY: innerHeight - 5 })).toThrow('unselectableElements')
  expect(engine).toMatchObject({ isActive: false, clickedOutsidePara: true })
  expect(getSelectedText()).toBe('')
})

test('handles stand at the ends, by the direction of the text', () => {
  show({ 1: 'Read this', 2: 'שלום לכולם' })
  press(getWordCenter(1, 'this'))
  move(getWordCenter(2, 'שלום'))
  const spans = [...document.querySelectorAll('.book-text-selection')].map((span) =>
    span.getBoundingClientRect(),
  )
  const [start, end] = [engine.startBorder!, engine.endBorder!]
  expect([start.dir, end.dir]).toEqual(['ltr', 'rtl'])
  expect(start.getBoundingClientRect()).toMatchObject({ left: spans[0]!.left, top: spans[0]!.top })
  expect(end.getBoundingClientRect()).toMatchObject({ left: spans.at(-1)!.left, top: spans.at(-1)!.top })
})

test('text that is drawn anew gets its paint back, and a selection can grow past text that is gone', () => {
  press(getWordCenter(12, 'brown'))
  move(getWordCenter(13, 'jumps'))
  const [first] = document.querySelectorAll('.item')
  const markup = first!.outerHTML
  first!.remove()
  engine.updateHighlight()
  expect(getSelectedText()).toBe('jumps')
  move(getWordCenter(13, 'over'))
  expect(current()).toBe('12.8--13.9')
  document.querySelector('.item')!.insertAdjacentHTML('beforebegin', markup.replace(/<\/?span[^>]*>/g, ''))
  engine.updateHighlight()
  expect(getSelectedText()).toBe('brown foxjumps over')
})

test('one more word costs the same in a short selection and in a long one', () => {
  const words = Array.from({ length: 1001 }, (_, index) => `w${index}`)
  show({ 1: words.join(' ') })
  document.querySelector<HTMLElement>('.scroll')!.style.font = '8px/9px monospace'
  function countChanges(from: string, to: string): number {
    const records: MutationRecord[] = []
    press(getWordCenter(1, 'w0'))
    move(getWordCenter(1, from))
    const observer = new MutationObserver((list) => records.push(...list))
    observer.observe(document.getElementById('para_1')!, { childList: true, subtree: true })
    move(getWordCenter(1, to))
    records.push(...observer.takeRecords())
    observer.disconnect()
    engine.resetSelection()
    return records.reduce(
      (sum, { addedNodes, removedNodes }) => sum + addedNodes.length + removedNodes.length,
      0,
    )
  }
  const few = countChanges('w1', 'w2')
  expect(few).toBeGreaterThan(0)
  expect(countChanges('w999', 'w1000')).toBe(few)
})
