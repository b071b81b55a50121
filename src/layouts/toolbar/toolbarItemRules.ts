import { RouteNames, type RouteName } from '@/core/constants/navigation/RouteNames'
import type { ToolbarContext } from '@/layouts/toolbar/ToolbarContext'

export interface ToolbarItemRule {
  controlName: string
  isDestroyed: (context: ToolbarContext) => boolean
  /** The application states in which the item is marked. */
  activeIn?: RouteName[]
  customClass?: string
  attrs?: Record<string, unknown>
}

const never = (): boolean => false

const isDevelopingSet = ({ appState }: ToolbarContext): boolean => appState === RouteNames.DEVELOP_LIBRARY_SET

/** The second edition searches everywhere but on the lists of its editors. */
const isSearchingEdition = ({ isVorla, appState }: ToolbarContext): boolean =>
  isVorla && appState !== RouteNames.BOOKS_LIST && appState !== RouteNames.MANAGE_USERS

const isHiddenAsText = ({ isEditor, mediaSize, toolbarVisible }: ToolbarContext): boolean =>
  isEditor || Boolean(mediaSize.narrow) || !toolbarVisible

const isHiddenAsIcon = ({ isEditor, mediaSize, toolbarVisible }: ToolbarContext): boolean =>
  isEditor || !mediaSize.narrow || !toolbarVisible

const STATES_WITHOUT_SIGN_IN: string[] = [
  RouteNames.MANAGE_ABOUT,
  RouteNames.THANK_YOU_FOR_REGISTRATION,
  RouteNames.VERIFY_EMAIL,
]

const isHiddenSignIn = (context: ToolbarContext): boolean =>
  !context.mediaSize.wide ||
  context.isBlog ||
  context.isLoggedIn ||
  context.isDevice ||
  !context.toolbarVisible ||
  STATES_WITHOUT_SIGN_IN.includes(context.appState)

const inLibrary: RouteName[] = [RouteNames.MANAGE_PUBLICATION, RouteNames.MANAGE_PUBLICATION_LANGUAGE]
const ofPage = { isDestroyed: ({ toolbarVisible }: ToolbarContext): boolean => !toolbarVisible }

/** What each item of the toolbar shows, and when. */
export const toolbarItemRules = {
  logo: {
    controlName: 'LogoControl',
    isDestroyed: (context) => (context.isEditor ? isDevelopingSet(context) : !context.toolbarVisible),
  },
  appName: {
    controlName: 'AppNameControl',
    isDestroyed: (context) =>
      context.isEditor
        ? isDevelopingSet(context)
        : !context.toolbarVisible || Boolean(context.mediaSize.narrow),
  },
  downloadApp: {
    controlName: 'DownloadAppControl',
    isDestroyed: ({ isDevice, mediaSize, isEditor, isVorla }) =>
      isDevice || mediaSize.narrow === undefined || isEditor || !isVorla,
  },
  toLibrary: {
    controlName: 'BackFromPublicationControl',
    isDestroyed: (context) =>
      context.isEditor
        ? !isDevelopingSet(context)
        : context.toolbarVisible || context.appState === RouteNames.BLOG_ARTICLE,
  },
  library: {
    controlName: 'BackToLibraryControl',
    isDestroyed: isHiddenAsText,
    activeIn: inLibrary,
  },
  compilations: {
    controlName: 'ToCompilationControl',
    isDestroyed: (context) => !context.isVorla || isHiddenAsText(context),
    activeIn: [RouteNames.MANAGE_COMPILATION],
  },
  about: {
    controlName: 'BackToAboutControl',
    attrs: { link: false },
    isDestroyed: (context) => context.isVorla || isHiddenAsText(context),
    activeIn: [RouteNames.MANAGE_ABOUT],
  },
  advancedSearchMid: {
    controlName: 'OpenSearchControlMid',
    isDestroyed: (context) => !isSearchingEdition(context) || isHiddenAsText(context),
    activeIn: [RouteNames.SEARCH],
  },
  recentlyOpenedLabel: {
    controlName: 'RecentBookLabelControl',
    customClass: 'recent-book-label',
    isDestroyed: ({ toolbarVisible, appState }) => toolbarVisible || appState === RouteNames.BLOG_ARTICLE,
  },
  signIn: {
    controlName: 'SingInControl',
    attrs: { color: 'primary', variant: 'text' },
    isDestroyed: isHiddenSignIn,
  },
  signUp: { controlName: 'SingUpControl', isDestroyed: isHiddenSignIn },
  library_icon: {
    controlName: 'ToLibraryIconControl',
    isDestroyed: ({ appState, isVorla, mediaSize, isEditor, toolbarVisible }) =>
      (appState !== RouteNames.SEARCH && !isVorla && !mediaSize.narrow) || isEditor || !toolbarVisible,
    activeIn: [RouteNames.MANAGE_PUBLICATION],
  },
  compilations_icon: {
    controlName: 'ToCompilationIconControl',
    isDestroyed: (context) => !context.isVorla || isHiddenAsIcon(context),
    activeIn: [RouteNames.MANAGE_COMPILATION],
  },
  about_icon: {
    controlName: 'ToAboutIconControl',
    isDestroyed: (context) => context.isVorla || isHiddenAsIcon(context),
    activeIn: [RouteNames.MANAGE_ABOUT],
  },
  searchInsideBook: {
    controlName: 'SearchInsideBookControl',
    isDestroyed: ({ appState, isPresentPublicationMounted, isCompilationOpen }) =>
      appState !== RouteNames.PRESENT_PUBLICATION || !isPresentPublicationMounted || isCompilationOpen,
  },
  advancedSearch: {
    controlName: 'OpenSearchControl',
    isDestroyed(context) {
      const { appState, isVorla, isBlog, toolbarVisible } = context
      const isLibraryOrReader =
        appState === RouteNames.PRESENT_PUBLICATION || appState === RouteNames.MANAGE_PUBLICATION
      const isShown =
        appState === RouteNames.SEARCH ||
        (isSearchingEdition(context) && toolbarVisible && !isBlog) ||
        (isVorla && isLibraryOrReader)
      return !isShown
    },
    activeIn: [RouteNames.SEARCH],
  },
  activityProgress: {
    controlName: 'ToolbarActivityControl',
    customClass: 'activity-progress',
    isDestroyed: ({ isActivityGoalEnabled, isEditor, isBlog, isGuestUser }) =>
      !isActivityGoalEnabled || isEditor || isBlog || isGuestUser,
  },
  book_icon: {
    controlName: 'BackToBookControl',
    isDestroyed: ({ appState, isBlog }) => appState === RouteNames.PRESENT_PUBLICATION || isBlog,
  },
  avatar: {
    controlName: 'AvatarControl',
    isDestroyed: ({ isBlog }) => isBlog,
  },
  fakeSearch: {
    controlName: 'FakeSearchControl',
    customClass: '-fake-search',
    isDestroyed: never,
    activeIn: inLibrary,
  },
  searchHeader: {
    controlName: 'SearchHeaderControl',
    customClass: '-page-header',
    isDestroyed: never,
    activeIn: [RouteNames.SEARCH],
  },
  vocabularyAssessmentPageTitle: {
    controlName: 'VocabularyAssessmentPageTitleControl',
    customClass: 'vocabulary-assessment-label',
    ...ofPage,
  },
  vocabularyAssessmentBackButton: {
    controlName: 'VocabularyAssessmentBackButtonControl',
    customClass: 'vocabulary-assessment-back-button',
    ...ofPage,
  },
  onboardingPageTitle: {
    controlName: 'OnboardingPageTitleControl',
    customClass: 'onboarding-label',
    ...ofPage,
  },
  onboardingBackButton: {
    controlName: 'OnboardingBackButtonControl',
    customClass: 'onboarding-back-button',
    ...ofPage,
  },
} satisfies Record<string, ToolbarItemRule>

export type ToolbarItemId = keyof typeof toolbarItemRules
