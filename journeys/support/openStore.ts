import type { JSHandle, Page } from 'playwright-core'
import type { App } from 'vue'
import type { RunningStore } from '@/core/readerStore'

/** The application's own store: for what no control offers, and what no screen tells. */
export const openStore = (page: Page): Promise<JSHandle<RunningStore>> =>
  page
    .locator('#application')
    .evaluateHandle(
      (root) =>
        (root as unknown as { __vue_app__: App }).__vue_app__.config.globalProperties.$store as RunningStore,
    )
