import type { Page } from 'playwright-core'

/** Returns the words in the visible text that have an annotation. */
export const readAnnotatedText = async (page: Page): Promise<string> =>
  (await page.locator('[data-annotation-id]').allTextContents()).join('')
