import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import { findWord, readPaint } from '../../journeys/support/selectWords'

interface WatchedPage extends Window {
  renewedElements?: number
  observer?: MutationObserver
}

/** It runs in the page, so it uses nothing from outside itself. */
function watchElements(paragraph: string): void {
  const page: WatchedPage = window
  page.observer?.disconnect()
  page.renewedElements = 0
  page.observer = new MutationObserver((changes) => {
    const nodes = changes.flatMap(({ addedNodes, removedNodes }) => [...addedNodes, ...removedNodes])
    page.renewedElements =
      (page.renewedElements ?? 0) + nodes.filter((node) => node instanceof Element).length
  })
  for (const element of document.querySelectorAll(paragraph)) {
    page.observer.observe(element, { childList: true, subtree: true })
  }
}

/**
 * What comes and goes in the first paragraph when one more of its words is selected, behind so many. It is one
 * selection, which grows.
 */
export async function countRenewedElements(
  page: Page,
  words: string[],
  lengths: number[],
): Promise<number[]> {
  const paragraph = '#para_1'
  const reach = async (last = ''): Promise<void> => {
    const { x, y } = await findWord(page, paragraph, last)
    // The press becomes a selection after a while.
    await expect
      .poll(async () => {
        await page.mouse.move(x, y)
        await page.mouse.move(x + 1, y)
        return (await readPaint(page)).endsWith(last)
      })
      .toBe(true)
  }
  const start = await findWord(page, paragraph, words[0] ?? '')
  await page.mouse.move(start.x, start.y)
  await page.mouse.down()
  const counts: number[] = []
  for (const length of lengths) {
    await reach(words[length - 1])
    await page.evaluate(watchElements, paragraph)
    await reach(words[length])
    counts.push(await page.evaluate(() => (window as WatchedPage).renewedElements ?? 0))
  }
  return counts
}
