import { afterEach, expect, test } from 'vitest'
import { createScrollArea } from '@/reader/view/scroll/list/ScrollArea'
import { createTextColumn } from '@/reader/view/scroll/list/TextColumn'

let container: HTMLElement | undefined
afterEach(() => container?.remove())

const createNote = (height: number): HTMLElement => {
  const note = document.createElement('div')
  note.style.height = `${height}px`
  return note
}

/** Creates 20 paragraphs with texts of 200 px and margins of 50 px above and below them. */
function openColumn() {
  container = document.body.appendChild(document.createElement('div'))
  container.innerHTML =
    '<div class="item"><div class="book-content-item" style="height: 200px; margin: 50px 0"></div></div>'.repeat(
      20,
    )
  container.style.overflowAnchor = 'none'
  const area = createScrollArea('html')
  const column = createTextColumn(container, area, 'item')
  column.scrollToTarget({ startPosition: 0, endPosition: 20, totalItems: 20 }, () => 0)
  const texts = [...container.querySelectorAll<HTMLElement>('.book-content-item')]
  return { area, column, texts }
}

test.each([
  ['the text of a paragraph', 1600],
  ['the margin above the text of a paragraph', 1530],
])('if the visible area begins in %s, a new note above does not move the text', (_title, top) => {
  const { area, column, texts } = openColumn()
  area.scrollTo(top)
  column.keepTextInPlace()
  const text = texts.find((element) => element.getBoundingClientRect().bottom > 0)!
  const before = text.getBoundingClientRect().top
  text.before(createNote(80))
  column.keepTextInPlace()
  expect(text.getBoundingClientRect().top).toBeCloseTo(before)
})

test('the text stays in place inside its scroll area when the page around it scrolls', () => {
  const items = '<p class="item" style="margin: 0; height: 100px"></p>'.repeat(20)
  document.body.innerHTML = `
    <div id="area" style="height: 300px; overflow: auto"><div>${items}</div></div>
    <div style="height: 3000px"></div>`
  const area = createScrollArea('#area')
  const column = createTextColumn(area.element.firstElementChild as HTMLElement, area, 'item')
  column.scrollToTarget({ startPosition: 0, endPosition: 20, totalItems: 20 }, () => 250)
  scrollTo(0, 200)
  area.element.scrollTop += 30
  column.keepTextInPlace()
  expect(area.getScrollTop()).toBe(280)
  expect(column.getTextEdges()).toEqual({ top: -280, bottom: 1720 })
  document.body.innerHTML = ''
  scrollTo(0, 0)
})
