import { createFieldAccessors } from '@/core/createFieldAccessors'
import type { AppStore } from '@/core/store'

export interface ReaderFlags {
  /** Always false. Nothing turns this mode on. */
  bookViewMode: boolean
  /** Whether the book header is visible. */
  isMetaBlockInViewport: boolean
  isScrolling: boolean
  /** Whether the progress slider in the toolbar is hidden. */
  isProgressbarCompact: boolean
  /** Whether the reader shows a publication. */
  isPresentPublicationMounted: boolean
  /** Whether the text has reached its position and no longer moves. */
  isStableContent: boolean
  /** Whether the open book uses the night theme. */
  vuetifyDarkMode: boolean
}

const { read, write } = createFieldAccessors<ReaderFlags>()

/**
 * The part of `ContextStore` that describes the reader. Pages and toolbars need it even while the reader's own store
 * modules are not loaded.
 */
export const readerFlags = {
  state: (): ReaderFlags => ({
    bookViewMode: false,
    isMetaBlockInViewport: false,
    isScrolling: false,
    isProgressbarCompact: false,
    isPresentPublicationMounted: false,
    isStableContent: false,
    vuetifyDarkMode: false,
  }),
  getters: {
    isViewMode: read('bookViewMode'),
    getIsMetaBlockInViewport: read('isMetaBlockInViewport'),
    getIsScrolling: read('isScrolling'),
    getIsProgressbarCompact: read('isProgressbarCompact'),
    getIsPresentPublicationMounted: read('isPresentPublicationMounted'),
    isStableContent: read('isStableContent'),
    isVuetifyDarkMode: read('vuetifyDarkMode'),
  },
  mutations: {
    setIsMetaBlockInViewport: write('isMetaBlockInViewport'),
    setIsScrolling: write('isScrolling'),
    setIsProgressbarCompact: write('isProgressbarCompact'),
    setIsPresentPublicationMounted: write('isPresentPublicationMounted'),
    setIsStableContent: write('isStableContent'),
    setVuetifyDarkMode: write('vuetifyDarkMode'),
  },
  actions: {
    async setVuetifyDarkMode(store: AppStore, value: boolean): Promise<void> {
      store.commit('ContextStore/setVuetifyDarkMode', value)
    },
  },
}
