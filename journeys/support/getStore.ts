import type { JSHandle, Page } from 'playwright-core'
import type { App } from 'vue'
import type { RootStore } from '@/core/readerStore'

/** The application's own store: for what no control offers, and what no screen tells. */
export const getStore = (page: Page): Promise<JSHandle<RootStore>> =>
  page
    .locator('#application')
    .evaluateHandle(
      (root) =>
        (root as unknown as { __vue_app__: App }).__vue_app__.config.globalProperties.$store as RootStore,
    )
