import type { Configuration } from '@/core/configuration/BuiltInConfiguration'
import type { Context } from '@/core/configuration/Context'
import { AppModes, type AppMode } from '@/core/constants/application/AppModes'
import type { Brand } from '@/core/constants/application/Brands'
import { getLogger } from '@/core/logging/Logger'
import type { ReadStore } from '@/core/store'
import type { ContextState } from '@/start/context/ContextState'
import {
  getAboutContext,
  getCanonicalLink,
  type AboutContext,
  type HeadLink,
} from '@/start/context/MetaInfoConfig'

type ParagraphRange = Configuration['bookPreview']['paraRange']

const logger = getLogger('ContextStore')

const parametersOf = ({ Context }: ContextState): Partial<Configuration> => Context.parameters ?? {}

/** A getter of one parameter; the fallback stands in before the start and where a deployment lacks the key. */
const parameter =
  <Key extends keyof Configuration, Fallback>(key: Key, fallback: Fallback) =>
  (state: ContextState): Configuration[Key] | Fallback =>
    parametersOf(state)[key] ?? fallback

const isMode =
  (mode: AppMode) =>
  (state: ContextState): boolean =>
    state.Context.mode === mode

const readerUrl = parameter('clientReaderUrl', '')

/** What `ContextStore` tells of the context and its parameters. */
export const configurationGetters = {
  /** Whole as soon as the first page shows. */
  contextGetter: (state: ContextState): Context => state.Context as Context,
  parameters: (state: ContextState): Configuration => parametersOf(state) as Configuration,
  initErrors: (state: ContextState): Context['initErrors'] => state.Context.initErrors ?? [],
  appModeGetter: (state: ContextState): AppMode => state.Context.mode ?? AppModes.READER,
  isEditorApp: isMode(AppModes.EDITOR),
  isBlogApp: isMode(AppModes.BLOG),
  isReaderApp: isMode(AppModes.READER),

  brand: (state: ContextState): Brand | '' => parametersOf(state).brand ?? '',
  brandName: parameter('brandName', ''),
  env: parameter('env', ''),
  isProd: parameter('isProd', false),
  getBrandClass: (state: ContextState, store: ReadStore): string =>
    `${parametersOf(state).brand}-app app-mode-${store.getters['ContextStore/appModeGetter']}`,
  getBranchName: parameter('branch', ''),

  getServerUrl: parameter('serverUrl', ''),
  getArtifactUrl: parameter('artifactUrl', ''),
  getClientReaderUrl: readerUrl,
  getClientEditorUrl: parameter('clientEditorUrl', ''),
  getClientBlogUrl: parameter('clientBlogUrl', ''),
  getClientCoursesUrl: parameter('clientCoursesUrl', ''),
  getClientReaderHost: (state: ContextState): string => {
    const url = readerUrl(state)
    return url && new URL(url).host
  },
  getTermOfUseLink: (state: ContextState): string => `${readerUrl(state)}terms-of-use`,
  getPrivacyPolicyLink: (state: ContextState): string => `${readerUrl(state)}privacy`,
  getSupportEmail: parameter('supportEmail', ''),
  getDonationUrl:
    (state: ContextState) =>
    (email?: string): string | undefined => {
      const { donationUrl } = parametersOf(state)
      if (!donationUrl) {
        logger.error('Donation url is not found, check the config')
        return undefined
      }
      const url = new URL(donationUrl)
      if (email) url.searchParams.set('prefilled_email', email)
      return url.href
    },
  getYrnUrl: (state: ContextState): string => (parametersOf(state).yrnUrl ?? '').replace(/\/+$/, ''),
  getBaseDeeplink: parameter('deeplink', ''),
  getAppleWebClientId: parameter('appleWebClientId', ''),
  getAppStoreLinks: (state: ContextState): { ios: string; android: string } => {
    const { iosStoreUrl = '', androidStoreUrl = '' } = parametersOf(state)
    return { ios: iosStoreUrl, android: androidStoreUrl }
  },
  getSocialSharingConfig: (state: ContextState): Partial<Configuration['socialSharing']> =>
    parametersOf(state).socialSharing ?? {},

  getLibraryLanguages: (state: ContextState): string[] =>
    parametersOf(state).storedLibraryParameters?.libraryLanguages ?? [],
  librarySortStrategy: parameter('librarySortStrategy', ''),
  getCategoriesSettings: (state: ContextState): Partial<Configuration['CategoriesSettings']> =>
    parametersOf(state).CategoriesSettings ?? {},
  getPreviewConfig: (state: ContextState): Partial<Configuration['bookPreview']> =>
    parametersOf(state).bookPreview ?? {},
  getPreviewRange:
    (state: ContextState) =>
    (key?: string): Partial<ParagraphRange> => {
      const { previewKey, paraRange } = parametersOf(state).bookPreview ?? {}
      return (key && key === previewKey && paraRange) || {}
    },

  getMaxWordsNumberTts: (state: ContextState): number => parametersOf(state).polly?.maxWordNumber ?? 2,
  getSupportedTtsLangs: (state: ContextState): string[] =>
    parametersOf(state).polly?.supportedLanguages ?? [],
  isPollyEnabled: (state: ContextState): boolean =>
    state.isOnline && (parametersOf(state).polly?.enabled ?? false),

  showDifficulty: parameter('showDifficulty', false),
  isLibrarySetSupported: parameter('isLibrarySetSupported', false),
  isActivityGoalEnabled: parameter('isActivityGoalEnabled', false),
  isResetProgressSupported: parameter('isResetProgressSupported', false),
  showPublicationProgress: parameter('showPublicationProgress', false),
  isSuggestionsEnabled: parameter('isSuggestionsEnabled', false),
  isLimitedGuestAccess: parameter('isLimitedGuestAccess', false),
  isAssessmentAllowed: (state: ContextState, store: ReadStore): boolean =>
    Boolean(parametersOf(state).isAssessmentAllowed) &&
    !store.getters['UserStore/isGuestUser'] &&
    state.isOnline,
  isRegistrationAllowed: (): boolean => true,
  showSupport: (state: ContextState, store: ReadStore): boolean =>
    Boolean(store.getters['UserStore/getUser'].adminRole && parametersOf(state).supportPopup?.showSupport),
  supportPopupLink: (state: ContextState): string => parametersOf(state).supportPopup?.supportPopupLink ?? '',
  getSharedErrorMessage:
    (state: ContextState) =>
    (name: string): string =>
      parametersOf(state).errorMessages?.[name] ?? '',
  getSegmentationAgeRanges: (
    state: ContextState,
  ): Partial<Configuration['userSegmentationData']['ageRanges']> =>
    parametersOf(state).userSegmentationData?.ageRanges ?? {},
  getSegmentationRoles: (state: ContextState): Partial<Configuration['userSegmentationData']['roles']> =>
    parametersOf(state).userSegmentationData?.roles ?? {},

  supportedLanguagesByName: (state: ContextState): { name: string; title: string }[] => {
    const { supportedLanguages = [], supportedLanguageNames = {} } = parametersOf(state)
    return supportedLanguages.flatMap((name) => {
      const title = supportedLanguageNames[name]
      return title ? [{ name, title }] : []
    })
  },
  getSupportedLanguageByCode:
    (state: ContextState) =>
    (code: string): string | undefined =>
      parametersOf(state).supportedLanguageNames?.[code],

  aboutContext: (state: ContextState, store: ReadStore): AboutContext =>
    getAboutContext(store.getters['ContextStore/parameters'], state.systemLanguage),
  getPageCanonicalLinkSetting:
    (state: ContextState) =>
    (path: string): HeadLink =>
      getCanonicalLink(readerUrl(state), path),
}
