import type { Page } from 'playwright-core'
import { expect } from 'vitest'

/** The middle of a word of a paragraph. */
export const findWord = (page: Page, paragraph: string, word: string): Promise<{ x: number; y: number }> =>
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
export const readPaint = async (page: Page): Promise<string> =>
  (await page.locator('.book-text-selection').allTextContents()).join('')

/** Drags the mouse from the first to the last of some words. */
export async function selectWords(page: Page, paragraph: string, words: string): Promise<void> {
  // What was looked up before may lie over the upper or the lower part of the text.
  await page.locator(paragraph).evaluate((element) => element.scrollIntoView({ block: 'center' }))
  const [first = '', ...others] = words.split(' ')
  const from = await findWord(page, paragraph, first)
  const to = await findWord(page, paragraph, others.at(-1) ?? first)
  await page.mouse.move(from.x, from.y)
  await page.mouse.down()
  // The press becomes a selection after a while.
  await expect
    .poll(async () => {
      await page.mouse.move(to.x, to.y)
      await page.mouse.move(to.x + 1, to.y)
      return readPaint(page)
    })
    .toBe(words)
  await page.mouse.up()
}

/** Holds a finger on a word until it is selected. */
export async function selectByFinger(page: Page, paragraph: string, word: string): Promise<void> {
  const session = await page.context().newCDPSession(page)
  await page.locator(paragraph).evaluate((element) => element.scrollIntoView({ block: 'center' }))
  const point = await findWord(page, paragraph, word)
  await session.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: [point] })
  await expect.poll(() => readPaint(page)).toContain(word)
  await session.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] })
}
