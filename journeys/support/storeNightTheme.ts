import type { Page } from 'playwright-core'

/** As if the reader had chosen it at an earlier visit. */
export const storeNightTheme = (page: Page): Promise<unknown> =>
  page.addInitScript(() => {
    const settings = { $groupName: 'ReaderSettings', readingThemeName: 'night-theme-template' }
    localStorage.setItem('ReaderSettings_ReaderSettings', JSON.stringify(settings))
  })
