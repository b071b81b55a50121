import { setTimeout } from 'node:timers/promises'
import type { Page } from 'playwright-core'
import { expect } from 'vitest'

interface Point {
  x: number
  y: number
}

const DRAG_STEPS = 20
/** In ms */
const STEP_DURATION = 20
/** How far a hand deviates from the straight line while it drags, in px. */
const UNSTEADINESS = 2

/** Returns the centre of the first occurrence of a word in a paragraph. */
export const findWordCenter = (page: Page, paragraph: string, word: string): Promise<Point> =>
  page.locator(paragraph).evaluate((element, text) => {
    const nodes = document.createTreeWalker(element, NodeFilter.SHOW_TEXT)
    const range = document.createRange()
    while (nodes.nextNode()) {
      const start = (nodes.currentNode as Text).data.indexOf(text)
      if (start < 0) continue
      range.setStart(nodes.currentNode, start)
      range.setEnd(nodes.currentNode, start + text.length)
      const { left, top, width, height } = range.getBoundingClientRect()
      return { x: left + width / 2, y: top + height / 2 }
    }
    throw new Error(`The paragraph does not contain "${text}".`)
  }, word)

/** Returns the words that are highlighted as selected. */
export const readSelectedText = async (page: Page): Promise<string> =>
  (await page.locator('.book-text-selection').allTextContents()).join('')

/** Calls `moveTo` for points on an almost straight line, as an unsteady hand moves. This takes half a second. */
async function moveUnsteadily(
  from: Point,
  to: Point,
  moveTo: (point: Point) => Promise<unknown>,
): Promise<void> {
  for (let step = 1; step <= DRAG_STEPS; step += 1) {
    const deviation = step < DRAG_STEPS ? UNSTEADINESS * (step % 2 ? 1 : -1) : 0
    const getCoordinate = (axis: 'x' | 'y'): number =>
      from[axis] + ((to[axis] - from[axis]) * step) / DRAG_STEPS + deviation
    await moveTo({ x: getCoordinate('x'), y: getCoordinate('y') })
    await setTimeout(STEP_DURATION)
  }
}

export async function dragMouse(page: Page, from: Point, to: Point): Promise<void> {
  await page.mouse.move(from.x, from.y)
  await page.mouse.down()
  await moveUnsteadily(from, to, ({ x, y }) => page.mouse.move(x, y))
  await page.mouse.up()
}

/**
 * Touches the page and drags the finger, unless `from` and `to` are the same object. `waitForReaction` can wait until
 * the page has reacted to the touch.
 */
export async function dragFinger(
  page: Page,
  from: Point,
  to: Point,
  waitForReaction?: () => Promise<unknown>,
): Promise<void> {
  const session = await page.context().newCDPSession(page)
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...touchPoints: Point[]) =>
    session.send('Input.dispatchTouchEvent', { type, touchPoints })
  await touch('touchStart', from)
  await waitForReaction?.()
  if (from !== to) await moveUnsteadily(from, to, (point) => touch('touchMove', point))
  await touch('touchEnd')
}

/** Returns the centres of the first and the last word. For a single word, both are the same object. */
async function findSelectionEnds(page: Page, paragraph: string, words: string): Promise<[Point, Point]> {
  // The dictionary of an earlier selection can cover the upper or lower part of the text, but not the middle.
  await page.locator(paragraph).evaluate((element) => element.scrollIntoView({ block: 'center' }))
  const [first = '', ...others] = words.split(' ')
  const last = others.at(-1)
  const from = await findWordCenter(page, paragraph, first)
  return [from, last === undefined ? from : await findWordCenter(page, paragraph, last)]
}

/** Drags the mouse from the first to the last word, or double-clicks a single word. */
export async function selectWithMouse(page: Page, paragraph: string, words: string): Promise<void> {
  const [from, to] = await findSelectionEnds(page, paragraph, words)
  if (from === to) await page.mouse.click(from.x, from.y, { clickCount: 2, delay: 50 })
  else await dragMouse(page, from, to)
  expect(await readSelectedText(page)).toBe(words)
}

/** Holds a finger on the first word until it is selected, and drags the finger to the last word. */
export async function selectWithFinger(page: Page, paragraph: string, words: string): Promise<void> {
  const [from, to] = await findSelectionEnds(page, paragraph, words)
  const [first] = words.split(' ')
  await dragFinger(page, from, to, () => expect.poll(() => readSelectedText(page)).toBe(first))
  expect(await readSelectedText(page)).toBe(words)
}
