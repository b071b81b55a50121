import type { Page } from 'playwright-core'
import { expect } from 'vitest'

/** Runs in the page: the middles of two neighbouring words of a line in the middle of the screen. */
function findNeighbours(): { paragraph: string; words: { x: number; y: number }[] } {
  for (const paragraph of document.querySelectorAll('.book-content-item [data-ww]')) {
    const { top, bottom } = paragraph.getBoundingClientRect()
    const nodes = document.createTreeWalker(paragraph, NodeFilter.SHOW_TEXT)
    if (top > innerHeight / 2 || bottom < innerHeight / 3) continue
    while (nodes.nextNode()) {
      const text = nodes.currentNode as Text
      const words = [...text.data.matchAll(/\w+/g)].map(({ index, 0: word }) => {
        const range = document.createRange()
        range.setStart(text, index)
        range.setEnd(text, index + word.length)
        const { left, width, top: y, height } = range.getBoundingClientRect()
        return { x: left + width / 2, y: y + height / 2 }
      })
      const first = words.findIndex(({ y }, index) => y > innerHeight / 3 && words[index + 1]?.y === y)
      if (first >= 0) return { paragraph: paragraph.id, words: words.slice(first, first + 2) }
    }
  }
  throw new Error('There is no text in the middle of the screen')
}

const countPainted = (page: Page) => page.locator('.book-text-selection').count()

/** The nodes that come and go when a selection of about so many words grows by one word. */
export async function growSelection(page: Page, count: number): Promise<number> {
  const { words } = await page.evaluate(findNeighbours)
  const [press = { x: 0, y: 0 }] = words
  await page.mouse.move(press.x, press.y)
  await page.mouse.down()
  // The press becomes a selection after a while.
  await expect
    .poll(async () => {
      await page.mouse.move(press.x + 1, press.y)
      await page.mouse.move(press.x, press.y)
      return countPainted(page)
    })
    .toBeGreaterThan(0)
  await page.evaluate(async (wanted) => {
    const start = scrollY
    const countAbove = () =>
      [...document.querySelectorAll('.book-content-item [data-ww]')]
        .filter((paragraph) => {
          const { top } = paragraph.getBoundingClientRect()
          return top < innerHeight / 3 && top + scrollY > start
        })
        .reduce((sum, { textContent }) => sum + textContent.split(' ').length, 0)
    while (countAbove() < wanted - 40) {
      scrollBy(0, 100)
      await new Promise(requestAnimationFrame)
    }
  }, count)
  const { paragraph, words: neighbours } = await page.evaluate(findNeighbours)
  const [first = press, second = press] = neighbours
  await page.mouse.move(first.x, first.y)
  await page.evaluate((id) => {
    const counter = window as Window & { changes?: number }
    counter.changes = 0
    new MutationObserver((records) => {
      for (const { addedNodes, removedNodes } of records) {
        counter.changes = (counter.changes ?? 0) + addedNodes.length + removedNodes.length
      }
    }).observe(document.querySelector(`#${id}`)!.closest('.list')!, { childList: true, subtree: true })
  }, paragraph)
  await page.mouse.move(second.x, second.y)
  const changes = await page.evaluate(async () => {
    await new Promise(requestAnimationFrame)
    return (window as Window & { changes?: number }).changes ?? NaN
  })
  await page.mouse.up()
  return changes
}
