import { afterEach, expect, test } from 'vitest'
import { createScrollArea } from '@/reader/view/scroll/list/ScrollArea'
import { createTextColumn } from '@/reader/view/scroll/list/TextColumn'

let container: HTMLElement | undefined
afterEach(() => container?.remove())

const createTile = (height: number): HTMLElement => {
  const tile = document.createElement('div')
  tile.style.height = `${height}px`
  return tile
}

/** Twenty paragraphs of 200 px each, with 50 px of room around their text. */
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
  ['its text', 1600],
  ['the room above its text', 1530],
])('a note that comes before a paragraph leaves its lines in place: the edge cuts %s', (_, top) => {
  const { area, column, texts } = openColumn()
  area.scrollTo(top)
  column.keepTextInPlace()
  const text = texts.find((element) => element.getBoundingClientRect().bottom > 0)!
  const before = text.getBoundingClientRect().top
  text.before(createTile(80))
  column.keepTextInPlace()
  expect(text.getBoundingClientRect().top).toBeCloseTo(before)
})

test('a page that scrolls around the text takes it along and does not move it', () => {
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
  expect(column.getTextEdges()).toEqual([-280, 1720])
  document.body.innerHTML = ''
  scrollTo(0, 0)
})
