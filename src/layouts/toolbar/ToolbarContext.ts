import type { ReadStore } from '@/core/store'

/** The values that determine which items the toolbar shows. */
export interface ToolbarContext {
  /** The name of the current route, even while the next page is loading. */
  appState: string
  /** Empty until the toolbar is mounted. */
  mediaSize: Partial<ReadStore['getters']['MediaDetectorStore/mediaSize']>
  isGuestUser: boolean
  isLoggedIn: boolean
  /** Whether this is the phone application. */
  isDevice: boolean
  /** Whether this is the application for editors. */
  isEditor: boolean
  isBlog: boolean
  /** Whether this is the Vorla edition. */
  isVorla: boolean
  isActivityGoalEnabled: boolean
  isCompilationOpen: boolean
  isPresentPublicationMounted: boolean
  /** False on pages with their own toolbars, where this one is reduced to a few items. */
  toolbarVisible: boolean
}
