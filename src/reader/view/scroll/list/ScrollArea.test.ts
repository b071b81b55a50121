import { expect, test } from 'vitest'
import { createScrollArea } from '@/reader/view/scroll/list/ScrollArea'

test('a scroll of the user is noticed even if the list scrolls before the event arrives', () => {
  const element = document.body.appendChild(document.createElement('div'))
  element.id = 'area'
  element.style.cssText = 'height: 100px; overflow: auto'
  element.innerHTML = '<div style="height: 1000px"></div>'
  const area = createScrollArea('#area')
  area.scrollTo(50)
  expect(area.consumeUserScroll()).toBe(false)
  element.scrollTop = 500
  area.scrollTo(490)
  expect(area.consumeUserScroll()).toBe(true)
  area.scrollTo(480)
  expect(area.consumeUserScroll()).toBe(false)
  element.remove()
})
