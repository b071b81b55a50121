import { RouteNames, type RouteName } from '@/core/constants/navigation/RouteNames'
import type { ToolbarContext } from '@/layouts/toolbar/ToolbarContext'

export interface ToolbarItemRule {
  /** The component, as a key of `toolbarControls`. */
  controlName: string
  isHidden: (context: ToolbarContext) => boolean
  /** The routes on which the item is highlighted. */
  activeRoutes?: RouteName[]
  customClass?: string
  attrs?: Record<string, unknown>
}

const never = (): boolean => false

const isEditingLibrarySet = ({ appState }: ToolbarContext): boolean =>
  appState === RouteNames.DEVELOP_LIBRARY_SET

/** The Vorla edition has a search button on all pages except two lists for editors. */
const isVorlaPageWithSearch = ({ isVorla, appState }: ToolbarContext): boolean =>
  isVorla && appState !== RouteNames.BOOKS_LIST && appState !== RouteNames.MANAGE_USERS

/** On narrow screens, icons replace the buttons with text. */
const isTextButtonHidden = ({ isEditor, mediaSize, toolbarVisible }: ToolbarContext): boolean =>
  isEditor || Boolean(mediaSize.narrow) || !toolbarVisible

const isIconButtonHidden = ({ isEditor, mediaSize, toolbarVisible }: ToolbarContext): boolean =>
  isEditor || !mediaSize.narrow || !toolbarVisible

const ROUTES_WITHOUT_SIGN_IN: string[] = [
  RouteNames.MANAGE_ABOUT,
  RouteNames.THANK_YOU_FOR_REGISTRATION,
  RouteNames.VERIFY_EMAIL,
]

const isSignInHidden = (context: ToolbarContext): boolean =>
  !context.mediaSize.wide ||
  context.isBlog ||
  context.isLoggedIn ||
  context.isDevice ||
  !context.toolbarVisible ||
  ROUTES_WITHOUT_SIGN_IN.includes(context.appState)

const LIBRARY_ROUTES: RouteName[] = [RouteNames.MANAGE_PUBLICATION, RouteNames.MANAGE_PUBLICATION_LANGUAGE]
const hiddenWithoutToolbar = { isHidden: ({ toolbarVisible }: ToolbarContext): boolean => !toolbarVisible }

/**
 * The component of each toolbar item, and when it is hidden or highlighted. `getToolbarLayout` chooses the items of
 * each page first. Therefore `fakeSearch` is never hidden: only the pages that need it have it in their layout.
 *
 * No page shows `compilations`, `compilations_icon` or `advancedSearchMid` at present. They are for the Vorla edition,
 * but its reader and its pages for editors hide them, and its other pages have other layouts.
 *
 * `toolbarVisible` is false in the reader and in blog articles, which have their own toolbars.
 */
export const toolbarItemRules = {
  logo: {
    controlName: 'LogoControl',
    isHidden: (context) => (context.isEditor ? isEditingLibrarySet(context) : !context.toolbarVisible),
  },
  appName: {
    controlName: 'AppNameControl',
    isHidden: (context) =>
      context.isEditor
        ? isEditingLibrarySet(context)
        : !context.toolbarVisible || Boolean(context.mediaSize.narrow),
  },
  downloadApp: {
    controlName: 'DownloadAppControl',
    isHidden: ({ isDevice, mediaSize, isEditor, isVorla }) =>
      // The width is unknown until the toolbar is mounted.
      isDevice || mediaSize.narrow === undefined || isEditor || !isVorla,
  },
  /** Replaces the logo in the reader and on the page that edits a library set. */
  toLibrary: {
    controlName: 'BackFromPublicationControl',
    isHidden: (context) =>
      context.isEditor
        ? !isEditingLibrarySet(context)
        : context.toolbarVisible || context.appState === RouteNames.BLOG_ARTICLE,
  },
  library: {
    controlName: 'BackToLibraryControl',
    isHidden: isTextButtonHidden,
    activeRoutes: LIBRARY_ROUTES,
  },
  compilations: {
    controlName: 'ToCompilationControl',
    isHidden: (context) => !context.isVorla || isTextButtonHidden(context),
    activeRoutes: [RouteNames.MANAGE_COMPILATION],
  },
  about: {
    controlName: 'BackToAboutControl',
    attrs: { link: false },
    isHidden: (context) => context.isVorla || isTextButtonHidden(context),
    activeRoutes: [RouteNames.MANAGE_ABOUT],
  },
  advancedSearchMid: {
    controlName: 'OpenSearchControlMid',
    isHidden: (context) => !isVorlaPageWithSearch(context) || isTextButtonHidden(context),
    activeRoutes: [RouteNames.SEARCH],
  },
  recentlyOpenedLabel: {
    controlName: 'RecentBookLabelControl',
    customClass: 'recent-book-label',
    isHidden: ({ toolbarVisible, appState }) => toolbarVisible || appState === RouteNames.BLOG_ARTICLE,
  },
  signIn: {
    controlName: 'SingInControl',
    attrs: { color: 'primary', variant: 'text' },
    isHidden: isSignInHidden,
  },
  signUp: { controlName: 'SingUpControl', isHidden: isSignInHidden },
  /** Wide screens have the button `library` instead, unless there is a search field in the toolbar. */
  library_icon: {
    controlName: 'ToLibraryIconControl',
    isHidden: ({ appState, isVorla, mediaSize, isEditor, toolbarVisible }) =>
      (appState !== RouteNames.SEARCH && !isVorla && !mediaSize.narrow) || isEditor || !toolbarVisible,
    activeRoutes: [RouteNames.MANAGE_PUBLICATION],
  },
  compilations_icon: {
    controlName: 'ToCompilationIconControl',
    isHidden: (context) => !context.isVorla || isIconButtonHidden(context),
    activeRoutes: [RouteNames.MANAGE_COMPILATION],
  },
  about_icon: {
    controlName: 'ToAboutIconControl',
    isHidden: (context) => context.isVorla || isIconButtonHidden(context),
    activeRoutes: [RouteNames.MANAGE_ABOUT],
  },
  searchInsideBook: {
    controlName: 'SearchInsideBookControl',
    isHidden: ({ appState, isPresentPublicationMounted, isCompilationOpen }) =>
      appState !== RouteNames.PRESENT_PUBLICATION || !isPresentPublicationMounted || isCompilationOpen,
  },
  /** In the Qor edition, only the search page has this icon. On other pages, the search is an entry of the menu. */
  advancedSearch: {
    controlName: 'OpenSearchControl',
    isHidden(context) {
      const { appState, isVorla, isBlog, toolbarVisible } = context
      const isLibraryOrReader =
        appState === RouteNames.PRESENT_PUBLICATION || appState === RouteNames.MANAGE_PUBLICATION
      const isShown =
        appState === RouteNames.SEARCH ||
        (isVorlaPageWithSearch(context) && toolbarVisible && !isBlog) ||
        (isVorla && isLibraryOrReader)
      return !isShown
    },
    activeRoutes: [RouteNames.SEARCH],
  },
  activityProgress: {
    controlName: 'ToolbarActivityControl',
    customClass: 'activity-progress',
    isHidden: ({ isActivityGoalEnabled, isEditor, isBlog, isGuestUser }) =>
      !isActivityGoalEnabled || isEditor || isBlog || isGuestUser,
  },
  book_icon: {
    controlName: 'BackToBookControl',
    isHidden: ({ appState, isBlog }) => appState === RouteNames.PRESENT_PUBLICATION || isBlog,
  },
  avatar: {
    controlName: 'AvatarControl',
    isHidden: ({ isBlog }) => isBlog,
  },
  fakeSearch: {
    controlName: 'FakeSearchControl',
    customClass: '-fake-search',
    isHidden: never,
    activeRoutes: LIBRARY_ROUTES,
  },
  searchHeader: {
    controlName: 'SearchHeaderControl',
    customClass: '-page-header',
    isHidden: never,
    activeRoutes: [RouteNames.SEARCH],
  },
  vocabularyAssessmentPageTitle: {
    controlName: 'VocabularyAssessmentPageTitleControl',
    customClass: 'vocabulary-assessment-label',
    ...hiddenWithoutToolbar,
  },
  vocabularyAssessmentBackButton: {
    controlName: 'VocabularyAssessmentBackButtonControl',
    customClass: 'vocabulary-assessment-back-button',
    ...hiddenWithoutToolbar,
  },
  onboardingPageTitle: {
    controlName: 'OnboardingPageTitleControl',
    customClass: 'onboarding-label',
    ...hiddenWithoutToolbar,
  },
  onboardingBackButton: {
    controlName: 'OnboardingBackButtonControl',
    customClass: 'onboarding-back-button',
    ...hiddenWithoutToolbar,
  },
} satisfies Record<string, ToolbarItemRule>

export type ToolbarItemId = keyof typeof toolbarItemRules
