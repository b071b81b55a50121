import { AppSettings } from '@/core/settings/AppSettings'
import type { ActionStore, ReadStore } from '@/core/store'
import { buildViewportContent, getZoomFactor, MIN_WIDTH, zoomOptions, type ZoomOption } from '@/layouts/zoom'
import { ClientNodeContext } from '@/platform/ClientNodeContext'

interface State {
  options: ZoomOption[]
  zoomType: string
  MIN_WIDTH: number
}

interface ZoomChange {
  type: string
  errorHandler?: (error: unknown) => void
}

/** Returns the viewport's `<meta>` element. Creates it if the HTML page has none. */
function getOrCreateViewportElement(): HTMLMetaElement {
  const existing = document.querySelector<HTMLMetaElement>('meta[name="viewport"]')
  if (existing) return existing
  const viewport = Object.assign(document.createElement('meta'), { name: 'viewport' })
  document.head.append(viewport)
  return viewport
}

function applyZoom(store: ReadStore): void {
  getOrCreateViewportElement().content = buildViewportContent(
    store.getters['ZoomStore/getZoomFactor'],
    ClientNodeContext,
  )
}

/**
 * The zoom level of the interface. It is applied through the viewport's `<meta>` element. No page lets the user change
 * it yet.
 */
export const ZoomStore = {
  state: (): State => ({ options: zoomOptions, zoomType: '', MIN_WIDTH }),
  getters: {
    getOptions: (state: State): ZoomOption[] => state.options,
    getZoomType: (state: State): string => state.zoomType,
    getZoomFactor: (state: State): number => getZoomFactor(state.zoomType, ClientNodeContext),
  },
  mutations: {
    setZoomType(state: State, zoomType: string): void {
      state.zoomType = zoomType
    },
  },
  actions: {
    async init(store: ActionStore<State>): Promise<void> {
      store.commit('ZoomStore/setZoomType', AppSettings.getZoomType() ?? 'normal')
      applyZoom(store)
    },
    /** Applies a zoom level. Saves it for the next start only if that has worked. */
    async changeZoomType(store: ActionStore<State>, { type, errorHandler }: ZoomChange): Promise<void> {
      store.commit('ZoomStore/setZoomType', type)
      try {
        applyZoom(store)
      } catch (error) {
        if (!errorHandler) throw error
        errorHandler(error)
        return
      }
      await AppSettings.setZoomType(type)
    },
  },
}

declare module '@/core/store' {
  interface StoreModules {
    ZoomStore: typeof ZoomStore
  }
}
