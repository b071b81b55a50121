import type { Configuration } from '@/core/configuration/BuiltInConfiguration'
import type { Context } from '@/core/configuration/Context'
import { AppModes, type AppMode } from '@/core/constants/application/AppModes'
import type { Brand } from '@/core/constants/application/Brands'
import { getLogger } from '@/core/logging/Logger'
import type { ReadStore } from '@/core/store'
import type { ContextState } from '@/start/context/ContextState'
import { getAboutContext, type AboutContext } from '@/start/context/getAboutContext'
import { getCanonicalLink, type HeadLink } from '@/start/context/MetaInfoConfig'

type ParagraphRange = Configuration['bookPreview']['paraRange']

const logger = getLogger('ContextStore')

const getParameters = ({ Context }: ContextState): Partial<Configuration> => Context.parameters ?? {}

/**
 * Creates a getter for one parameter. It returns the fallback until the start has created the context, and if the
 * parameter is missing.
 */
const createParameterGetter =
  <Key extends keyof Configuration, Fallback>(key: Key, fallback: Fallback) =>
  (state: ContextState): Configuration[Key] | Fallback =>
    getParameters(state)[key] ?? fallback

const createModeGetter =
  (mode: AppMode) =>
  (state: ContextState): boolean =>
    state.Context.mode === mode

const getReaderUrl = createParameterGetter('clientReaderUrl', '')

/** The getters of `ContextStore` for the context and its parameters. */
export const configurationGetters = {
  /** The type is only true after the start has created the context. Until then, the context is empty. */
  contextGetter: (state: ContextState): Context => state.Context as Context,
  parameters: (state: ContextState): Configuration => getParameters(state) as Configuration,
  initErrors: (state: ContextState): Context['initErrors'] => state.Context.initErrors ?? [],
  appModeGetter: (state: ContextState): AppMode => state.Context.mode ?? AppModes.READER,
  isEditorApp: createModeGetter(AppModes.EDITOR),
  isBlogApp: createModeGetter(AppModes.BLOG),
  isReaderApp: createModeGetter(AppModes.READER),

  brand: (state: ContextState): Brand | '' => getParameters(state).brand ?? '',
  brandName: createParameterGetter('brandName', ''),
  env: createParameterGetter('env', ''),
  isProd: createParameterGetter('isProd', false),
  getBrandClass: (state: ContextState, store: ReadStore): string =>
    `${getParameters(state).brand}-app app-mode-${store.getters['ContextStore/appModeGetter']}`,
  getBranchName: createParameterGetter('branch', ''),

  getServerUrl: createParameterGetter('serverUrl', ''),
  getArtifactUrl: createParameterGetter('artifactUrl', ''),
  getClientReaderUrl: getReaderUrl,
  getClientEditorUrl: createParameterGetter('clientEditorUrl', ''),
  getClientBlogUrl: createParameterGetter('clientBlogUrl', ''),
  getClientCoursesUrl: createParameterGetter('clientCoursesUrl', ''),
  getClientReaderHost: (state: ContextState): string => {
    const url = getReaderUrl(state)
    return url && new URL(url).host
  },
  getTermOfUseLink: (state: ContextState): string => `${getReaderUrl(state)}terms-of-use`,
  getPrivacyPolicyLink: (state: ContextState): string => `${getReaderUrl(state)}privacy`,
  getSupportEmail: createParameterGetter('supportEmail', ''),
  getDonationUrl:
    (state: ContextState) =>
    (email?: string): string | undefined => {
      const { donationUrl } = getParameters(state)
      if (!donationUrl) {
        logger.error('Donation url is not found, check the config')
        return undefined
      }
      const url = new URL(donationUrl)
      if (email) url.searchParams.set('prefilled_email', email)
      return url.href
    },
  /** The URL of the system in which the texts of the books are marked up, without "/" at the end. */
  getYrnUrl: (state: ContextState): string => (getParameters(state).yrnUrl ?? '').replace(/\/+$/, ''),
  getBaseDeeplink: createParameterGetter('deeplink', ''),
  getAppleWebClientId: createParameterGetter('appleWebClientId', ''),
  getAppStoreLinks: (state: ContextState): { ios: string; android: string } => {
    const { iosStoreUrl = '', androidStoreUrl = '' } = getParameters(state)
    return { ios: iosStoreUrl, android: androidStoreUrl }
  },
  getSocialSharingConfig: (state: ContextState): Partial<Configuration['socialSharing']> =>
    getParameters(state).socialSharing ?? {},

  getLibraryLanguages: (state: ContextState): string[] =>
    getParameters(state).storedLibraryParameters?.libraryLanguages ?? [],
  librarySortStrategy: createParameterGetter('librarySortStrategy', ''),
  getCategoriesSettings: (state: ContextState): Partial<Configuration['CategoriesSettings']> =>
    getParameters(state).CategoriesSettings ?? {},
  getPreviewConfig: (state: ContextState): Partial<Configuration['bookPreview']> =>
    getParameters(state).bookPreview ?? {},
  /** Returns the paragraphs that the preview on the About page shows, if the key is the one in the configuration. */
  getPreviewRange:
    (state: ContextState) =>
    (key?: string): Partial<ParagraphRange> => {
      const { previewKey, paraRange } = getParameters(state).bookPreview ?? {}
      return (key && key === previewKey && paraRange) || {}
    },

  // The configuration for text-to-speech is called "polly".
  getMaxWordsNumberTts: (state: ContextState): number => getParameters(state).polly?.maxWordNumber ?? 2,
  getSupportedTtsLangs: (state: ContextState): string[] =>
    getParameters(state).polly?.supportedLanguages ?? [],
  isPollyEnabled: (state: ContextState): boolean =>
    state.isOnline && (getParameters(state).polly?.enabled ?? false),

  showDifficulty: createParameterGetter('showDifficulty', false),
  isLibrarySetSupported: createParameterGetter('isLibrarySetSupported', false),
  isActivityGoalEnabled: createParameterGetter('isActivityGoalEnabled', false),
  isResetProgressSupported: createParameterGetter('isResetProgressSupported', false),
  showPublicationProgress: createParameterGetter('showPublicationProgress', false),
  isSuggestionsEnabled: createParameterGetter('isSuggestionsEnabled', false),
  isLimitedGuestAccess: createParameterGetter('isLimitedGuestAccess', false),
  isAssessmentAllowed: (state: ContextState, store: ReadStore): boolean =>
    Boolean(getParameters(state).isAssessmentAllowed) &&
    !store.getters['UserStore/isGuestUser'] &&
    state.isOnline,
  isRegistrationAllowed: (): boolean => true,
  showSupport: (state: ContextState, store: ReadStore): boolean =>
    Boolean(store.getters['UserStore/getUser'].adminRole && getParameters(state).supportPopup?.showSupport),
  supportPopupLink: (state: ContextState): string =>
    getParameters(state).supportPopup?.supportPopupLink ?? '',
  getSharedErrorMessage:
    (state: ContextState) =>
    (name: string): string =>
      getParameters(state).errorMessages?.[name] ?? '',
  getSegmentationAgeRanges: (
    state: ContextState,
  ): Partial<Configuration['userSegmentationData']['ageRanges']> =>
    getParameters(state).userSegmentationData?.ageRanges ?? {},
  getSegmentationRoles: (state: ContextState): Partial<Configuration['userSegmentationData']['roles']> =>
    getParameters(state).userSegmentationData?.roles ?? {},

  supportedLanguagesByName: (state: ContextState): { name: string; title: string }[] => {
    const { supportedLanguages = [], supportedLanguageNames = {} } = getParameters(state)
    return supportedLanguages.flatMap((name) => {
      const title = supportedLanguageNames[name]
      return title ? [{ name, title }] : []
    })
  },
  getSupportedLanguageByCode:
    (state: ContextState) =>
    (code: string): string | undefined =>
      getParameters(state).supportedLanguageNames?.[code],

  aboutContext: (state: ContextState, store: ReadStore): AboutContext =>
    getAboutContext(store.getters['ContextStore/parameters'], state.systemLanguage),
  getPageCanonicalLinkSetting:
    (state: ContextState) =>
    (path: string): HeadLink =>
      getCanonicalLink(getReaderUrl(state), path),
}
