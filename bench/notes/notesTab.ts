import type { Page } from 'playwright-core'

export interface FilterFigures {
  /** For the text of the book, until the first filter has its result. */
  requests: number
  longestTask: number
  /** In ms, from a further key until the list is another one. */
  furtherKey: number
}

const rows = (page: Page) => page.locator('.notes-wrapper > *')

export const toggleNotesTab = (page: Page): Promise<void> =>
  page.getByRole('button', { name: 'Notes', exact: true }).click()

/** Of the first chapter, whose notes are more than one page holds. */
export async function countFirstRows(page: Page): Promise<number> {
  await page.locator('.chapter-block').first().click()
  await page.locator('.notes-wrapper .chip-item').first().waitFor()
  return rows(page).count()
}

/** Runs in the page: types into the filter and waits until the list holds fewer notes, or others. */
async function typeIntoFilter(text: string): Promise<{ time: number; longestTask: number }> {
  const field = document.querySelector<HTMLInputElement>('.annotations-search-input input')
  if (!field) throw new Error('There is no filter')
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
  // The last task is told of after it.
  await new Promise((resolve) => setTimeout(resolve, 100))
  observer.disconnect()
  return { time, longestTask }
}

/** The notes end with their own number: each further figure leaves fewer of them. */
export async function measureFilter(page: Page): Promise<FilterFigures> {
  await page.locator('.chapter-block').first().waitFor()
  let requests = 0
  const count = (request: { url(): string }) => {
    if (request.url().includes('/server/chunked/')) requests += 1
  }
  page.on('request', count)
  const { longestTask } = await page.evaluate(typeIntoFilter, 'in place 1')
  page.off('request', count)
  const times: number[] = []
  // A list comes with a frame: only several tries tell a short time from a long one.
  for (const key of ['11', '113', '11', '1', '15', '151', '15', '1', '11', '113', '11', '1']) {
    times.push((await page.evaluate(typeIntoFilter, `in place ${key}`)).time)
  }
  return { requests, longestTask, furtherKey: Math.min(...times) }
}
