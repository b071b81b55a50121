import { expect, test } from 'vitest'
import { getArrowStyle, getTooltipPosition, type TooltipGeometry } from './tooltipGeometry'

const target = { left: 100, top: 300, width: 40, height: 20 }
const box = { width: 100, height: 40 }
const base: TooltipGeometry = {
  target,
  box,
  align: 'top',
  xOffset: 0,
  yOffset: 0,
  xOffsetBorder: 0,
  parentLeft: 0,
  windowWidth: 360,
  availableWidth: 360,
}

test.each<[string, Partial<TooltipGeometry>, object]>([
  ['above its target', {}, { left: 70, top: 244 }],
  ['below its target', { align: 'bottom' }, { left: 70, top: 336 }],
  ['centred on a point of the window', { xOffset: 120 }, { left: 70, top: 244 }],
  ['inside a parent', { parentLeft: 20 }, { left: 45, top: 244 }],
  ['inside the right edge', { target: { ...target, left: 330 } }, { left: 255, top: 244 }],
  ['inside the left edge', { target: { ...target, left: 0 } }, { left: 5, top: 244 }],
  [
    'short of a margin at the right edge',
    { target: { ...target, left: 300 }, availableWidth: 1000, xOffsetBorder: 32 },
    { left: 218, top: 244 },
  ],
  ['in a window narrower than itself', { windowWidth: 90 }, { left: 5, top: 244, right: 5 }],
])('a tooltip stands %s', (_, place, expected) => {
  expect(getTooltipPosition({ ...base, ...place })).toEqual(expected)
})

test('the arrow fills the gap and points at the same place', () => {
  const above = { ...base, box: { left: 70, top: 244, ...box } }
  const expected = { left: '102px', top: '283px', width: '35px', height: '17px', transform: 'rotate(180deg)' }
  expect(getArrowStyle(above)).toEqual(expected)
  expect(getArrowStyle({ ...above, xOffset: 120 })).toEqual(expected)
  expect(getArrowStyle({ ...above, align: 'bottom', box: { left: 70, top: 336, ...box } })).toMatchObject({
    top: '320px',
    height: '17px',
  })
})
