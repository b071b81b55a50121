import type { BrowserContextOptions } from 'playwright-core'

/** A small touchscreen. Without the user agent of `phone`, the application treats it as a desktop computer. */
export const touchscreen = {
  viewport: { width: 390, height: 844 },
  hasTouch: true,
  isMobile: true,
} satisfies BrowserContextOptions
