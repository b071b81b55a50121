import type { Page } from 'playwright-core'

/** Stores the night theme in the settings of the reader, as if the user had chosen it during an earlier visit. */
export const storeNightTheme = (page: Page): Promise<unknown> =>
  page.addInitScript(() => {
    const settings = { $groupName: 'ReaderSettings', readingThemeName: 'night-theme-template' }
    localStorage.setItem('ReaderSettings_ReaderSettings', JSON.stringify(settings))
  })
