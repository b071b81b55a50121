/*
 * Counts the unpaused audio elements that are part of the document.
 */
import type { Page } from 'playwright-core'

export const countPlayingAudio = (page: Page): Promise<number> =>
  page.evaluate(() => [...document.querySelectorAll('audio')].filter(({ paused }) => !paused).length)
