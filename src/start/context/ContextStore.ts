import type { RouteLocationNormalized } from 'vue-router'
import { createFieldAccessors } from '@/core/createFieldAccessors'
import type { Context } from '@/core/configuration/Context'
import { AppConstants } from '@/core/constants/AppConstants'
import { RouteNames } from '@/core/constants/navigation/RouteNames'
import type { RouteName } from '@/core/constants/navigation/RouteNames'
import { getLogger } from '@/core/logging/Logger'
import { safeLink } from '@/core/SafeMarkup'
import { AppSettings } from '@/core/settings/AppSettings'
import type { ActionStore, AppStore, ReadStore } from '@/core/store'
import { getDirection } from '@/core/utilities/writingDirection'
import { AppConfigService } from '@/data/AppConfigService'
import { LocalizationService } from '@/i18n/LocalizationService'
import { GoogleAnalyticsUtils } from '@/platform/analytics/GoogleAnalyticsUtils'
import { ClientNodeContext } from '@/platform/ClientNodeContext'
import { OnlineStatusMonitor } from '@/platform/OnlineStatusMonitor'
import { desktopShell } from '@/platform/shells/desktopShell'
import { readerFlags } from '@/reader/publication/readerFlags'
import { searchFlags } from '@/search/searchFlags'
import { configurationGetters } from '@/start/context/configurationGetters'
import { createContextState, type ContextState } from '@/start/context/ContextState'
import {
  getAuthorPageHeadInfo,
  getBookPageHeadInfo,
  getCategoryPageHeadInfo,
  getEmptyHeadInfo,
  getGenrePageHeadInfo,
  type BookPageMeta,
  type PageHeadInfo,
} from '@/start/context/MetaInfoConfig'
import { chooseNavigationRules, type NavigationRules } from '@/start/context/NavigationRules'
import { platformGetters } from '@/start/context/platformGetters'
import { getNavigationState } from '@/start/context/getNavigationState'

interface ExternalLink {
  url: string
  /** Lets the opened page access this one through `window.opener`. */
  unsecure?: boolean
  openTarget?: string
}

type Store = ActionStore<ContextState>

const logger = getLogger('ContextStore')
const { read, write } = createFieldAccessors<ContextState>()
const navigationRules = chooseNavigationRules(ClientNodeContext, location.href)

/** Saves the interface language. If the storage is full, the language applies only until the page is closed. */
const saveLanguage = (lang: string): Promise<void> =>
  AppSettings.setSystemLanguage(lang).catch((error) =>
    logger.warn(`The language "${lang}" could not be saved:`, error),
  )

/** Loads the saved language when the device is online again, unless the user has chosen another one by then. */
function retryLanguageWhenOnline(store: Store, lang: string): void {
  const id = 'contextStoreLanguageId'
  const notifyFn = (isOnline: boolean): void => {
    if (!isOnline) return
    OnlineStatusMonitor.unregister(id)
    if (AppSettings.getSystemLanguage() !== lang) return
    void store.dispatch('ContextStore/setDefaultSystemLanguage')
  }
  OnlineStatusMonitor.register({ id, notifyFn })
}

/** The configuration, the device, the interface language, the routes, and flags of the reader and the search. */
export const ContextStore = {
  state: createContextState,
  getters: {
    ...configurationGetters,
    ...platformGetters,
    ...readerFlags.getters,
    ...searchFlags.getters,

    /** The language of the interface. */
    getSystemLanguage: read('systemLanguage'),
    /** The language of the books in the library. */
    currentLanguageGetter: (state: ContextState): string => state.currentLanguage || 'en',
    getArtifactUrlConfig: read('artifactUrlConfig'),
    getBookPageEmptyHeadInfo: (): PageHeadInfo => getEmptyHeadInfo(),

    /** The name of the current route or, while another page is loading, of that page's route. */
    appState: read('nextRoute'),
    getPreviousRoute: read('previousRoute'),
    getPreviousNotBookRoute: read('previousNotBookRoute'),
    getPreviousNotAuthorRoute: read('previousNotAuthorRoute'),
    getPreviousNotGenreRoute: read('previousNotGenreRoute'),
    getPreviousNotBookAndNotCollectionRoute: read('previousNotBookAndNotCollectionRoute'),

    getDefaultRoute: (_state: ContextState, store: ReadStore): RouteName =>
      navigationRules.getDefaultRoute({
        isEmpty: store.getters['UserStore/isUserEmpty'],
        isGuest: store.getters['UserStore/isGuestUser'],
        brand: store.getters['ContextStore/brand'],
      }),
    getAfterLoginRoute: (): RouteName => navigationRules.afterLoginRoute,
    getAfterOauthRoute: (): RouteName => navigationRules.afterOauthRoute,
    isAllowedPage: (): NavigationRules['isAllowedPage'] => navigationRules.isAllowedPage,
    isNeedAutoLogin: (): boolean => navigationRules.isNeedAutoLogin,
    isNeedShowConfirmState: (): boolean => navigationRules.isNeedShowConfirmState,

    isOnline: read('isOnline'),
    /**
     * Changes whenever failed requests can be repeated: when the device is online again and, with growing pauses, after
     * a request has failed although the server can be reached. 0 while the device is offline.
     */
    getRetryRound: ({ isOnline, retryRound }: ContextState): number => (isOnline ? retryRound : 0),
    isAppInBackground: read('isAppInBackground'),
    isWebBackground: read('isWebBackground'),
    isStoresInit: read('storesInit'),
    isServicesReady: read('serviceClientInit'),
    getIsDefaultLayoutInitiated: read('isDefaultLayoutInitiated'),
  },
  mutations: {
    ...readerFlags.mutations,
    ...searchFlags.mutations,
    setContext: write('Context'),
    setIsEnabledGoogleAnalytics({ Context }: ContextState, isEnabled: boolean): void {
      if (Context.parameters) Context.parameters.googleAnalyitics.enabled = isEnabled
    },
    setServiceClientInit: write('serviceClientInit'),
    setStoresInit: write('storesInit'),
    setArtifactUrlConfig: write('artifactUrlConfig'),
    setCurrentLanguage: write('currentLanguage'),
    setSystemLanguage: write('systemLanguage'),
    setBackgroundMode: write('isAppInBackground'),
    setWebBackgroundMode: write('isWebBackground'),
    updateIsOnline(state: ContextState, isOnline: boolean): void {
      state.isOnline = isOnline
      if (isOnline) state.retryRound += 1
    },
    setIsDefaultLayoutInitiated: write('isDefaultLayoutInitiated'),
    setPlatformBodyClassList(state: ContextState, classes: string[]): void {
      state.platformClassList.body = classes
    },
    setPlatformHtmlClassList(state: ContextState, classes: string[]): void {
      state.platformClassList.html = classes
    },
    /** Has an effect only in tests, which change `ClientNodeContext` after they have created the store. */
    updateClientNodeContext(state: ContextState): void {
      state.clientNodeContext = structuredClone(ClientNodeContext)
    },
    /** Updates `appState` and the previous routes. */
    setAppState(
      state: ContextState,
      { from, to }: { from: RouteLocationNormalized; to: RouteLocationNormalized },
    ): void {
      Object.assign(state, getNavigationState(from, to))
    },
  },
  actions: {
    ...readerFlags.actions,
    ...searchFlags.actions,
    async setContext(store: Store, context: Context): Promise<Context> {
      store.commit('ContextStore/setContext', context)
      return context
    },
    /** Applies the saved interface language. If its texts cannot be loaded, uses English until the device is online. */
    async setDefaultSystemLanguage(store: Store): Promise<void> {
      const lang = AppSettings.getSystemLanguage()
      try {
        await store.dispatch('ContextStore/changeSystemLanguage', { lang })
      } catch (error) {
        logger.warn('The application starts in English:', error)
        document.documentElement.dir = 'ltr'
        store.commit('ContextStore/setSystemLanguage', 'en')
        // `changeSystemLanguage` may have saved the previous language instead.
        await saveLanguage(lang)
        retryLanguageWhenOnline(store, lang)
      }
    },
    /** Loads the texts of a language, then applies it to the interface. If that fails, keeps the old one and throws. */
    async changeSystemLanguage(store: Store, { lang }: { lang: string }): Promise<void> {
      const { systemLanguage } = store.state
      const isStillWanted = (): boolean => AppSettings.getSystemLanguage() === lang
      await saveLanguage(lang)
      try {
        await LocalizationService.changeLanguage(
          lang,
          store.getters['ContextStore/parameters'].brand,
          store.getters['ContextStore/appModeGetter'],
        )
      } catch (error) {
        if (isStillWanted()) await saveLanguage(systemLanguage)
        throw error
      }
      if (!isStillWanted()) return
      document.documentElement.dir = getDirection(lang)
      store.commit('ContextStore/setSystemLanguage', lang)
    },
    /** Updates `isOnline` whenever the connection is lost or restored. */
    async subscribeOffline(store: Store): Promise<void> {
      OnlineStatusMonitor.register({
        id: 'contextStoreOfflineId',
        notifyFn: (isOnline) => store.commit('ContextStore/updateIsOnline', isOnline),
      })
    },
    /** Loads the URLs of the installers. Returns false if that fails. The URLs of an earlier visit are then kept. */
    async loadArtifactUrlConfig(store: Store): Promise<boolean> {
      const config = await AppConfigService.loadArtifactUrlConfig(
        store.getters['ContextStore/getArtifactUrl'],
      )
      if (config) store.commit('ContextStore/setArtifactUrlConfig', config)
      return config !== undefined
    },
    async openUrl(store: Store, { url, unsecure, openTarget }: ExternalLink): Promise<unknown> {
      const safeUrl = safeLink(url)
      if (!safeUrl) {
        logger.warn('A URL was not opened, because it is not a safe link')
        return undefined
      }
      if (desktopShell.isPresent()) return desktopShell.openExternal(safeUrl)
      const isDevice = store.getters['ContextStore/isDevice']
      const features = isDevice || unsecure ? '' : 'noopener,noreferrer'
      // In the phone application, "_system" opens the link in the phone's own browser.
      return window.open(safeUrl, openTarget ?? (isDevice ? '_system' : '_blank'), features)
    },
    async initPlatformClasses(store: Store): Promise<void> {
      const { getters } = store
      const isDeviceBrowser = getters['ContextStore/isDeviceBrowser']
      const isMobile = getters['ContextStore/isDevice'] || isDeviceBrowser
      store.commit('ContextStore/setPlatformBodyClassList', [
        `sw-user-agent-${getters['ContextStore/getPlatform'].toLowerCase()}`,
        ...(isMobile ? [AppConstants.SAFE_AREA_INSERT_CLASS_NAME] : []),
        ...(getters['ContextStore/inIframe'] ? [] : [AppConstants.IN_APP_MODE_CLASS]),
      ])
      store.commit('ContextStore/setPlatformHtmlClassList', [
        ...(isMobile ? [AppConstants.HTML_IS_MOBILE_CLASS] : []),
        ...(isDeviceBrowser ? [AppConstants.DEVICE_BROWSER_CLASS] : []),
      ])
    },
    getBookPageHeadInfo: (store: Store, meta?: BookPageMeta): Promise<PageHeadInfo> =>
      getBookPageHeadInfo(meta, store.getters['ContextStore/parameters']),
    getCategoryPageHeadInfo: (store: Store, slug?: string): Promise<PageHeadInfo> =>
      getCategoryPageHeadInfo(slug, store.getters['ContextStore/getClientReaderUrl']),
    getGenrePageHeadInfo: (_store: Store, slug?: string): Promise<PageHeadInfo> => getGenrePageHeadInfo(slug),
    getAuthorPageHeadInfo: (store: Store, slug = ''): Promise<PageHeadInfo> =>
      getAuthorPageHeadInfo(slug, store.getters['LibraryStore/findAuthor'](slug)?.author),

    async setIsEnabledGoogleAnalytics(store: Store, isEnabled: boolean): Promise<void> {
      store.commit('ContextStore/setIsEnabledGoogleAnalytics', isEnabled)
      GoogleAnalyticsUtils.changeIsAnalyticsEnabled(isEnabled)
    },
    async setIsDefaultLayoutInitiated(store: Store, value: boolean): Promise<void> {
      store.commit('ContextStore/setIsDefaultLayoutInitiated', value)
    },
    /** Does nothing. Subscribers of the store can react to it. */
    async toolbarLoaded(): Promise<void> {},
  },

  onViewEnd(store: AppStore): void {
    store.commit('ContextStore/setIsBookSearchShown', false)
    store.commit('ContextStore/setIsFromSearchShown', false)
    store.commit('ContextStore/setIsMetaBlockInViewport', false)
    store.commit('ContextStore/setIsStableContent', false)
    // If another publication opens in the reader, it keeps the theme.
    const isReaderOpen = store.getters['ContextStore/appState'] === RouteNames.PRESENT_PUBLICATION
    if (!isReaderOpen) void store.dispatch('ContextStore/setVuetifyDarkMode', false)
  },
  onReaderReset(store: AppStore): void {
    store.commit('ContextStore/setIsPresentPublicationMounted', false)
  },
}

declare module '@/core/store' {
  interface StoreModules {
    ContextStore: typeof ContextStore
  }
}
