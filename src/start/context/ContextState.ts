import type { RouteLocationNormalized } from 'vue-router'
import type { Context } from '@/core/configuration/Context'
import { AppSettings } from '@/core/settings/AppSettings'
import { AppConfigService, type ArtifactConfig } from '@/data/AppConfigService'
import { ClientNodeContext } from '@/platform/ClientNodeContext'
import { OnlineStatusMonitor } from '@/platform/OnlineStatusMonitor'
import { readerFlags, type ReaderFlags } from '@/reader/publication/readerFlags'
import { searchFlags, type SearchFlags } from '@/search/searchFlags'

/** A route to which a Back button can return. */
export type VisitedRoute = Pick<RouteLocationNormalized, 'name' | 'query' | 'params'>

export interface ContextState extends ReaderFlags, SearchFlags {
  /** Empty until the start has created the context. */
  Context: Partial<Context>
  /** The URLs of the installers. */
  artifactUrlConfig: ArtifactConfig | undefined
  /** A copy of `ClientNodeContext`, so that nothing can change the original through the store. */
  clientNodeContext: typeof ClientNodeContext
  platformClassList: { html: string[]; body: string[] }
  isOnline: boolean
  /** Increases whenever the application learns that the server can be reached. */
  retryRound: number
  /** True while the phone application is paused. */
  isAppInBackground: boolean
  /** True while the browser's tab is hidden. */
  isWebBackground: boolean
  /** The language of the interface. */
  systemLanguage: string
  /** The language of the books in the library. */
  currentLanguage: string | null
  /** True when `loadUserData` has loaded the user's data and started to refresh it. */
  serviceClientInit: boolean
  /** True when all steps of the start that must precede the first page are complete. */
  storesInit: boolean
  isDefaultLayoutInitiated: boolean
  /** The name of the current route or, while another page is loading, of that page's route. */
  nextRoute: string
  previousRoute: VisitedRoute | null
  /** The last route outside the reader. The next fields leave out other pages in the same way. */
  previousNotBookRoute: VisitedRoute | null
  previousNotAuthorRoute: VisitedRoute | null
  previousNotGenreRoute: VisitedRoute | null
  previousNotBookAndNotCollectionRoute: VisitedRoute | null
}

export const createContextState = (): ContextState => ({
  ...readerFlags.state(),
  ...searchFlags.state(),
  Context: {},
  artifactUrlConfig: AppConfigService.getCachedArtifactConfig(),
  clientNodeContext: structuredClone(ClientNodeContext),
  platformClassList: { html: [], body: [] },
  isOnline: OnlineStatusMonitor.checkIsOnline(),
  retryRound: 1,
  isAppInBackground: false,
  isWebBackground: false,
  systemLanguage: AppSettings.getSystemLanguage(),
  currentLanguage: null,
  serviceClientInit: false,
  storesInit: false,
  isDefaultLayoutInitiated: false,
  nextRoute: '',
  previousRoute: null,
  previousNotBookRoute: null,
  previousNotAuthorRoute: null,
  previousNotGenreRoute: null,
  previousNotBookAndNotCollectionRoute: null,
})
