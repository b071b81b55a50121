import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import { findWordCenter, readSelectedText } from '../../journeys/support/selectWords'

interface WatchedPage extends Window {
  changedElements?: number
  observer?: MutationObserver
}

/**
 * Counts the elements that are added or removed in the paragraph from now on. Runs in the page, so it can't use
 * variables or imports of this file.
 */
function startCountingChanges(paragraph: string): void {
  const page: WatchedPage = window
  page.observer?.disconnect()
  page.changedElements = 0
  page.observer = new MutationObserver((changes) => {
    const nodes = changes.flatMap(({ addedNodes, removedNodes }) => [...addedNodes, ...removedNodes])
    page.changedElements =
      (page.changedElements ?? 0) + nodes.filter((node) => node instanceof Element).length
  })
  for (const element of document.querySelectorAll(paragraph)) {
    page.observer.observe(element, { childList: true, subtree: true })
  }
}

/**
 * Selects text in the first paragraph with the mouse. For each of the lengths, it counts the elements that are added or
 * removed when one more word is selected.
 */
export async function countChangedElements(
  page: Page,
  words: string[],
  lengths: number[],
): Promise<number[]> {
  const paragraph = '#para_1'
  const extendSelectionTo = async (last = ''): Promise<void> => {
    const { x, y } = await findWordCenter(page, paragraph, last)
    // The selection starts only after the mouse button has been held for a while, so the first movements have no
    // effect.
    await expect
      .poll(async () => {
        await page.mouse.move(x, y)
        await page.mouse.move(x + 1, y)
        return (await readSelectedText(page)).endsWith(last)
      })
      .toBe(true)
  }
  const start = await findWordCenter(page, paragraph, words[0] ?? '')
  await page.mouse.move(start.x, start.y)
  await page.mouse.down()
  const counts: number[] = []
  for (const length of lengths) {
    await extendSelectionTo(words[length - 1])
    await page.evaluate(startCountingChanges, paragraph)
    await extendSelectionTo(words[length])
    counts.push(await page.evaluate(() => (window as WatchedPage).changedElements ?? 0))
  }
  return counts
}
