import type { JSHandle, Page } from 'playwright-core'
import type { App } from 'vue'
import type { RootStore } from '@/core/readerStore'

/** Returns the store of the application, for actions without a button and for states that the page does not show. */
export const getStore = (page: Page): Promise<JSHandle<RootStore>> =>
  page
    .locator('#application')
    .evaluateHandle(
      (root) =>
        (root as unknown as { __vue_app__: App }).__vue_app__.config.globalProperties.$store as RootStore,
    )
