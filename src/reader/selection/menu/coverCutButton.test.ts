import { expect, onTestFinished, test } from 'vitest'
import { coverCutButton } from './coverCutButton'

test.each([
  ['covers a button that would be cut in half', 'ltr', 50, '20px'],
  ['covers a cut button in a right-to-left interface', 'rtl', 50, '20px'],
  ['does not cover a button of which only the edge is cut', 'ltr', 43, '0px'],
])('the arrow at the end of the selection menu %s', (_title, direction, buttonWidth, coveredWidth) => {
  const menu = document.body.appendChild(document.createElement('div'))
  onTestFinished(() => menu.remove())
  menu.dir = direction
  const button = `<button style="flex: none; width: ${buttonWidth}px; padding: 0; border: 0"></button>`
  menu.innerHTML = `<div class="slider-wrapper" style="box-sizing: border-box; width: 200px; padding: 6px; overflow: auto">
    <div class="slider" style="display: flex">${button.repeat(6)}</div>
  </div>`
  coverCutButton(menu)
  expect(menu.style.getPropertyValue('--cut-button-width')).toBe(coveredWidth)
})
