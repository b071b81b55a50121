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
  ['with its centre at `xOffset`', { xOffset: 120 }, { left: 70, top: 244 }],
  ['relative to the element that contains it', { parentLeft: 20 }, { left: 45, top: 244 }],
  ['inside the right edge', { target: { ...target, left: 330 } }, { left: 255, top: 244 }],
  ['inside the left edge', { target: { ...target, left: 0 } }, { left: 5, top: 244 }],
  [
    'with an additional distance from the right edge',
    { target: { ...target, left: 300 }, availableWidth: 1000, xOffsetBorder: 32 },
    { left: 218, top: 244 },
  ],
  [
    'between both edges of a window that is narrower than itself',
    { windowWidth: 90 },
    { left: 5, top: 244, right: 5 },
  ],
])('a tooltip is placed %s', (_title, geometry, expected) => {
  expect(getTooltipPosition({ ...base, ...geometry })).toEqual(expected)
})

test('the arrow fills the gap between the tooltip and the centre of its target', () => {
  const above = { ...base, box: { left: 70, top: 244, ...box } }
  const expected = { left: '102px', top: '283px', width: '35px', height: '17px', transform: 'rotate(180deg)' }
  expect(getArrowStyle(above)).toEqual(expected)
  expect(getArrowStyle({ ...above, xOffset: 120 })).toEqual(expected)
  expect(getArrowStyle({ ...above, align: 'bottom', box: { left: 70, top: 336, ...box } })).toMatchObject({
    top: '320px',
    height: '17px',
  })
})
