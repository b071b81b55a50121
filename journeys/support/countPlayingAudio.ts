import type { Page } from 'playwright-core'

/** How many audio elements sound. */
export const countPlayingAudio = (page: Page): Promise<number> =>
  page.evaluate(() => [...document.querySelectorAll('audio')].filter(({ paused }) => !paused).length)
