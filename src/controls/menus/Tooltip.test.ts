import { expect, onTestFinished, test } from 'vitest'
import { page } from 'vitest/browser'
import { createStoreForTest } from '@/core/createStoreForTest'
import { mountForTest } from '@/layouts/mountForTest'
import Tooltip from './Tooltip.vue'

function addBox(className: string, style: Partial<CSSStyleDeclaration>): HTMLElement {
  const box = document.body.appendChild(document.createElement('div'))
  box.className = className
  Object.assign(box.style, { position: 'fixed', ...style })
  onTestFinished(() => box.remove())
  return box
}

test('a tooltip is centred on its target, also if the side panel makes the text column narrower', async () => {
  addBox('book-scroll-class', { left: '50%', right: '0', top: '0', height: '100px' })
  const targetElement = addBox('', { left: '70%', width: '20px', top: '200px', height: '20px' })
  const props = { customClass: 'info-tooltip', align: 'top', text: 'Play', targetElement }
  const { element } = await mountForTest(Tooltip, { store: createStoreForTest({}), props })
  const getCenter = (box: Element): number => {
    const { left, width } = box.getBoundingClientRect()
    return left + width / 2
  }
  await expect.poll(() => element.querySelector('.popup-arrow')).not.toBeNull()
  expect(Math.abs(getCenter(element.querySelector('.tooltip')!) - getCenter(targetElement))).toBeLessThan(2)
})

test('a text that is wider than the window, such as a long chapter title, has several lines', async () => {
  const { innerWidth, innerHeight } = window
  await page.viewport(390, 844)
  onTestFinished(() => page.viewport(innerWidth, innerHeight))
  const targetElement = addBox('', { left: '0', right: '0', top: '600px', height: '40px' })
  const text = '12.5 In which the inspector of lighthouses finally finds out who has eaten the lemons'
  const props = { customClass: 'info-tooltip', align: 'top', text, targetElement }
  const { element } = await mountForTest(Tooltip, { store: createStoreForTest({}), props })
  await expect.poll(() => element.querySelector('.popup-arrow')).not.toBeNull()
  const { left, right } = element.querySelector('.tooltip > span')!.getBoundingClientRect()
  expect(left).toBeGreaterThan(0)
  expect(right).toBeLessThan(390)
})
