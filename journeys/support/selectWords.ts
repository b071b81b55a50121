import { setTimeout } from 'node:timers/promises'
import type { Page } from 'playwright-core'
import { expect } from 'vitest'

interface Point {
  x: number
  y: number
}

const STEPS = 20
/** In ms */
const STEP_TIME = 20
/** In px */
const WAVER = 2

/** The middle of a word of a paragraph. */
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
    throw new Error(`No word ${text}`)
  }, word)

/** The words that are painted as selected. */
export const readSelectedText = async (page: Page): Promise<string> =>
  (await page.locator('.book-text-selection').allTextContents()).join('')

/** A hand's way between two points: straight, but for a little waver, and half a second long. */
async function drawLine(from: Point, to: Point, moveTo: (point: Point) => Promise<unknown>): Promise<void> {
  for (let step = 1; step <= STEPS; step += 1) {
    const waver = step < STEPS ? WAVER * (step % 2 ? 1 : -1) : 0
    const along = (name: 'x' | 'y'): number => from[name] + ((to[name] - from[name]) * step) / STEPS + waver
    await moveTo({ x: along('x'), y: along('y') })
    await setTimeout(STEP_TIME)
  }
}

export async function dragMouse(page: Page, from: Point, to: Point): Promise<void> {
  await page.mouse.move(from.x, from.y)
  await page.mouse.down()
  await drawLine(from, to, ({ x, y }) => page.mouse.move(x, y))
  await page.mouse.up()
}

/** Waits, as a person does, until the text answers the resting finger. */
export async function dragFinger(
  page: Page,
  from: Point,
  to: Point,
  waitForAnswer?: () => Promise<unknown>,
): Promise<void> {
  const session = await page.context().newCDPSession(page)
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...touchPoints: Point[]) =>
    session.send('Input.dispatchTouchEvent', { type, touchPoints })
  await touch('touchStart', from)
  await waitForAnswer?.()
  if (from !== to) await drawLine(from, to, (point) => touch('touchMove', point))
  await touch('touchEnd')
}

/** The middles of the first and of the last of some words. */
async function findEnds(page: Page, paragraph: string, words: string): Promise<[Point, Point]> {
  // What was looked up before may lie over the upper or the lower part of the text.
  await page.locator(paragraph).evaluate((element) => element.scrollIntoView({ block: 'center' }))
  const [first = '', ...others] = words.split(' ')
  const last = others.at(-1)
  const from = await findWordCenter(page, paragraph, first)
  return [from, last === undefined ? from : await findWordCenter(page, paragraph, last)]
}

/** Draws the mouse from the first to the last of some words, or clicks twice on a single one. */
export async function selectWithMouse(page: Page, paragraph: string, words: string): Promise<void> {
  const [from, to] = await findEnds(page, paragraph, words)
  if (from === to) await page.mouse.click(from.x, from.y, { clickCount: 2, delay: 50 })
  else await dragMouse(page, from, to)
  expect(await readSelectedText(page)).toBe(words)
}

/** Holds a finger on the first of some words until it is selected, and draws it to the last one. */
export async function selectWithFinger(page: Page, paragraph: string, words: string): Promise<void> {
  const [from, to] = await findEnds(page, paragraph, words)
  const [first] = words.split(' ')
  await dragFinger(page, from, to, () => expect.poll(() => readSelectedText(page)).toBe(first))
  expect(await readSelectedText(page)).toBe(words)
}
