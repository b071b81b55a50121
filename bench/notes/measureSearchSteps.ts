import type { Page } from 'playwright-core'
import type { RootStore } from '@/core/readerStore'
import { getStore } from '../../journeys/support/getStore'
import { getMedian } from '../support/getMedian'

const STEPS = 5

/** Runs in the page. Clicks "next" and returns the time until the next result is visible and highlighted, in ms. */
async function measureStepToNextResult({ getters }: RootStore): Promise<number> {
  const next = getters['BookStore/getNavigationIndex'] + 1
  const getParagraphNumber = ({ paraId = '' }) => Number(paraId.replace('para_', ''))
  const passages = getters['SwNavigationStore/getNavigationList'].toSorted(
    (a, b) => getParagraphNumber(a) - getParagraphNumber(b),
  )
  const isNextResultVisible = (): boolean => {
    const marks = document.getElementById(passages[next]?.paraId ?? '')?.querySelectorAll('.search-req') ?? []
    const isInView = [...marks].some((mark) => {
      const { top, bottom } = mark.getBoundingClientRect()
      return top >= 0 && bottom <= innerHeight
    })
    return isInView && getters['PublicationStore/isScrollStabled']
  }
  const start = performance.now()
  document.querySelector<HTMLElement>('.result-nav-next')?.click()
  while (!isNextResultVisible()) await new Promise(requestAnimationFrame)
  return performance.now() - start
}

/** Searches the open book. Returns the median time to go to the next result, in ms. */
export async function measureSearchSteps(page: Page): Promise<number> {
  await page.locator('.search-inside-book-wrapper button').click()
  await page.locator('input[name=searchInput]').fill('climbing')
  await page.locator('.result-nav-next:not(.disabled)').waitFor()
  const store = await getStore(page)
  const times: number[] = []
  for (let step = 0; step < STEPS; step += 1) times.push(await store.evaluate(measureStepToNextResult))
  return getMedian(times)
}
