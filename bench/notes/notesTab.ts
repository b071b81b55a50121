import type { Page } from 'playwright-core'

export interface FilterFigures {
  /** The number of requests for text of the book during the first search. */
  requests: number
  /** The longest task during the first search, in ms. */
  longestTask: number
  /** The time from entering another character until the list changes, in ms. */
  nextKeyTime: number
}

const getRows = (page: Page) => page.locator('.notes-wrapper > *')

export const toggleNotesTab = (page: Page): Promise<void> =>
  page.getByRole('button', { name: 'Notes', exact: true }).click()

/** Opens the first chapter, which has more notes than fit on the screen, and counts its rendered rows. */
export async function countRowsOfFirstChapter(page: Page): Promise<number> {
  await page.locator('.chapter-block').first().click()
  await page.locator('.notes-wrapper .chip-item').first().waitFor()
  return getRows(page).count()
}

/** Runs in the page. Enters text into the filter and waits until the list changes. */
async function measureFilterResponse(text: string): Promise<{ time: number; longestTask: number }> {
  const field = document.querySelector<HTMLInputElement>('.annotations-search-input input')
  if (!field) throw new Error('The filter was not found')
  const readList = () => document.querySelector('.notes-wrapper')?.innerHTML
  let longestTask = 0
  const observer = new PerformanceObserver((list) => {
    longestTask = Math.max(longestTask, ...list.getEntries().map(({ duration }) => duration))
  })
  observer.observe({ type: 'longtask' })
  const before = readList()
  const start = performance.now()
  field.value = text
  field.dispatchEvent(new Event('input', { bubbles: true }))
  while (readList() === before) await new Promise(requestAnimationFrame)
  const time = performance.now() - start
  // The browser reports a long task some time after its end.
  await new Promise((resolve) => setTimeout(resolve, 100))
  observer.disconnect()
  return { time, longestTask }
}

/** Searches for the numbers at the end of the notes, so that each additional digit leaves fewer notes. */
export async function measureNotesFilter(page: Page): Promise<FilterFigures> {
  await page.locator('.chapter-block').first().waitFor()
  let requests = 0
  const countTextRequest = (request: { url(): string }) => {
    if (request.url().includes('/server/chunked/')) requests += 1
  }
  page.on('request', countTextRequest)
  const { longestTask } = await page.evaluate(measureFilterResponse, 'in place 1')
  page.off('request', countTextRequest)
  const times: number[] = []
  // Each time includes the wait for the next frame, which can take up to 16 ms. The fastest of several times has the
  // shortest wait.
  for (const digits of ['11', '113', '11', '1', '15', '151', '15', '1', '11', '113', '11', '1']) {
    times.push((await page.evaluate(measureFilterResponse, `in place ${digits}`)).time)
  }
  return { requests, longestTask, nextKeyTime: Math.min(...times) }
}
