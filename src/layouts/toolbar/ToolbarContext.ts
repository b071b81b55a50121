import type { ReadStore } from '@/core/store'

/** Everything that decides which items the toolbar shows. */
export interface ToolbarContext {
  /** The name of the route that is shown or being entered. */
  appState: string
  /** No flag is set until the toolbar has been mounted. */
  mediaSize: Partial<ReadStore['getters']['MediaDetectorStore/mediaSize']>
  isGuestUser: boolean
  isLoggedIn: boolean
  /** The phone application. */
  isDevice: boolean
  isEditor: boolean
  isBlog: boolean
  /** The second edition. */
  isVorla: boolean
  isActivityGoalEnabled: boolean
  isCompilationOpen: boolean
  isPresentPublicationMounted: boolean
  /** False where the page brings its own toolbars, and this one only frames them. */
  toolbarVisible: boolean
}
