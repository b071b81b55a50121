import type { BrowserContextOptions } from 'playwright-core'

/** A desktop computer. Its window is wide enough to show notes next to the text. */
export const desktop = {
  viewport: { width: 1400, height: 900 },
} satisfies BrowserContextOptions
