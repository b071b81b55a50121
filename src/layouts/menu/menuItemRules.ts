import type { IconName } from '@/controls/icons/icons'
import type { MenuItem } from '@/controls/menus/MenuItem'
import { AppModes } from '@/core/constants/application/AppModes'
import { Brands } from '@/core/constants/application/Brands'
import { PopupNames, type PopupName } from '@/core/constants/navigation/PopupNames'
import { RouteNames, type RouteName } from '@/core/constants/navigation/RouteNames'
import { ApplicationMenuItems, type ApplicationMenuItem } from '@/layouts/menu/ApplicationMenuItems'
import type { MenuContext } from '@/layouts/menu/MenuContext'

type Condition = (context: MenuContext) => boolean

export interface MenuItemRule {
  icon: IconName | ((context: MenuContext) => IconName)
  testId?: string
  isVisible: Condition
  isDisabled?: Condition
  /** The page or popup that a click opens, unless `createMenuClickHandler` has a special handler for the entry. */
  page?: RouteName
  popup?: PopupName
  /** Returns what is different from other entries. */
  getDetails?: (context: MenuContext) => Partial<MenuItem>
}

const isOffline: Condition = ({ isOnline }) => !isOnline
const isSignedIn: Condition = ({ isGuestUser }) => !isGuestUser
const isQor: Condition = ({ brand }) => brand === Brands.QOR
const isInReader: Condition = ({ currentRouteName }) => currentRouteName === RouteNames.PRESENT_PUBLICATION
const isNarrowOrInReader: Condition = (context) => context.isNarrow || isInReader(context)
const isEditorMode: Condition = ({ appMode }) => appMode === AppModes.EDITOR
const isNotAdminMode: Condition = ({ appMode }) => appMode !== AppModes.ADMIN
const isEditorOrAdmin: Condition = ({ isEditor, isAdmin }) => isEditor || isAdmin
const isAdminInEditor: Condition = (context) => isEditorMode(context) && context.isAdmin
/** Changes as soon as the next page starts to load. `isInReader` changes when that page is open. */
const isInLibrary: Condition = ({ appState }) => appState === RouteNames.MANAGE_PUBLICATION

const getLogoIcon = ({ brand }: MenuContext): IconName =>
  brand === Brands.VORLA ? 'ico-logo-vorla' : 'ico-logo-qor'

/** Shows the user in place of the usual label and icon. */
const getUserDetails = ({
  userName,
  userDescription = '',
  userPicture = '',
}: MenuContext): Partial<MenuItem> => ({
  ...(userName && { label: userName }),
  description: userDescription,
  imgSrc: userPicture,
  customClass: 'dummy-avatar',
})

/**
 * The icon and target of each menu entry, and when it is visible or disabled. Each application mode has its own menu,
 * see `menuItemsByMode`. So `HOME` and `ABOUT` open the same page, but are in different menus. `LIBRARY_VIEW` and
 * `RESUME_READING` are in no menu yet.
 */
export const menuItemRules: Record<ApplicationMenuItem, MenuItemRule> = {
  [ApplicationMenuItems.PROFILE]: {
    icon: 'ico-profile',
    testId: 'menu-section account',
    isVisible: isSignedIn,
    isDisabled: isEditorMode,
    getDetails: getUserDetails,
  },
  [ApplicationMenuItems.HOME]: {
    icon: getLogoIcon,
    testId: 'menu-section homeage',
    isVisible: isNarrowOrInReader,
    page: RouteNames.MANAGE_ABOUT,
  },
  [ApplicationMenuItems.LIBRARY_READER]: {
    icon: 'ico-library-outline',
    testId: 'menu-section library',
    isVisible: isNarrowOrInReader,
    page: RouteNames.MANAGE_PUBLICATION,
  },
  [ApplicationMenuItems.COMPILATIONS]: {
    icon: 'ico-chat-quote-line',
    testId: 'menu-section compilations',
    isVisible: (context) => context.brand !== '' || isInReader(context),
    page: RouteNames.MANAGE_COMPILATION,
  },
  [ApplicationMenuItems.ACTIVITY_DASHBOARD]: {
    icon: 'ico-pie-chart-line',
    testId: 'menu-section activity-dashboard',
    isVisible: () => true,
    isDisabled: isOffline,
    page: RouteNames.ACTIVITY_DASHBOARD,
  },
  [ApplicationMenuItems.ASSESSMENTS]: {
    icon: 'ico-task-line',
    testId: 'menu-section vocabularyAssessment',
    isVisible: (context) => context.isOnline && isQor(context),
    page: RouteNames.ASSESSMENT,
  },
  [ApplicationMenuItems.LIBRARY]: {
    icon: 'ico-toolbar-library',
    isVisible: (context) => isAdminInEditor(context) && !isInLibrary(context),
    page: RouteNames.MANAGE_PUBLICATION,
  },
  [ApplicationMenuItems.RESUME_READING]: {
    icon: 'ico-toolbar-resume-reading',
    isVisible: ({ hasRecentItem, isNarrow, appState }) =>
      hasRecentItem && isNarrow && appState !== RouteNames.PRESENT_PUBLICATION,
  },
  [ApplicationMenuItems.EXPLORE]: {
    icon: 'ico-search',
    testId: 'menu-section advancedSearch',
    isVisible: (context) => isQor(context) || (context.brand === Brands.VORLA && isNarrowOrInReader(context)),
  },
  [ApplicationMenuItems.CREATE_NEW_COURSE_SYLLABUS]: {
    icon: 'ico-new-course',
    isVisible: (context) => isEditorMode(context) && context.isEditor,
    page: RouteNames.DEVELOP_STUDYCOURSE,
  },
  [ApplicationMenuItems.LIBRARY_SET]: {
    icon: 'ico-archive-drawer-line',
    testId: 'menu-section bookSets',
    isVisible: (context) => isAdminInEditor(context) && context.isLibrarySetSupported,
    page: RouteNames.LIBRARY_SET,
  },
  [ApplicationMenuItems.CREATE_NEW_LIBRARY_SET]: {
    icon: 'ico-new-course',
    isVisible: (context) =>
      isAdminInEditor(context) && context.isLibrarySetSupported && context.isLibrarySetMissing,
  },
  [ApplicationMenuItems.LIBRARY_CONTENT_EDITOR]: {
    icon: 'ico-database-2-line',
    isVisible: (context) =>
      isSignedIn(context) &&
      !context.isDevice &&
      isEditorOrAdmin(context) &&
      !isEditorMode(context) &&
      !context.isNative,
    isDisabled: isOffline,
  },
  [ApplicationMenuItems.SHORTENER_EDITOR]: {
    icon: 'ico-short-link',
    isVisible: (context) => isSignedIn(context) && isEditorOrAdmin(context) && !isEditorMode(context),
    isDisabled: isOffline,
    popup: PopupNames.SHORTENER_POPUP,
  },
  [ApplicationMenuItems.BLOG]: {
    icon: 'ico-file-document',
    isVisible: isQor,
    isDisabled: isOffline,
  },
  [ApplicationMenuItems.LOGOUT]: {
    icon: 'ico-logout',
    testId: 'menu-section signOut',
    isVisible: isSignedIn,
    isDisabled: isOffline,
    getDetails: () => ({ color: 'red' }),
  },
  [ApplicationMenuItems.LOGIN]: {
    icon: 'ico-app-exit',
    isVisible: ({ isGuestUser }) => isGuestUser,
    isDisabled: isOffline,
    popup: PopupNames.CONNECT,
  },
  [ApplicationMenuItems.ABOUT]: {
    icon: getLogoIcon,
    isVisible: (context) => !isEditorMode(context) || context.isAdmin,
    page: RouteNames.MANAGE_ABOUT,
  },
  [ApplicationMenuItems.CONTACT_US]: {
    icon: 'ico-mail-open-line',
    testId: 'menu-section contactUs',
    isVisible: () => true,
    isDisabled: isOffline,
    popup: PopupNames.CONTACT_US_POPUP,
  },
  [ApplicationMenuItems.APPLICATION_SETTINGS]: {
    icon: 'ico-settings-5-line',
    testId: 'menu-section accountSettings',
    isVisible: isSignedIn,
  },
  [ApplicationMenuItems.FAVORITES]: {
    icon: 'ico-fav',
    testId: 'menu-section favorites',
    isVisible: isSignedIn,
    isDisabled: isOffline,
    page: RouteNames.FAVORITES,
  },
  [ApplicationMenuItems.SHARE]: {
    icon: 'ico-share-icon',
    testId: 'menu-section share',
    isVisible: ({ isOnline }) => isOnline,
  },
  [ApplicationMenuItems.LIBRARY_VIEW]: {
    icon: 'ico-toolbar-library',
    isVisible: (context) => !isInLibrary(context) && context.isNarrow,
    page: RouteNames.MANAGE_PUBLICATION,
  },
  [ApplicationMenuItems.ADMIN_PANEL]: {
    icon: 'ico-database-2-line',
    testId: 'menu-section adminPanel',
    isVisible: isNotAdminMode,
    isDisabled: isOffline,
  },
  [ApplicationMenuItems.REPORTS]: { icon: 'ico-reports', isVisible: isNotAdminMode },
  [ApplicationMenuItems.MANAGE_USERS]: {
    icon: 'ico-community',
    testId: 'menu-section users',
    isVisible: isAdminInEditor,
    page: RouteNames.MANAGE_USERS,
  },
  [ApplicationMenuItems.BOOKS_LIST]: {
    icon: 'ico-library-outline',
    testId: 'menu-section books',
    isVisible: (context) => isEditorMode(context) && isEditorOrAdmin(context),
    page: RouteNames.BOOKS_LIST,
  },
  [ApplicationMenuItems.MANAGE_AUTHORS]: {
    icon: 'ico-community',
    testId: 'menu-section authors',
    isVisible: isAdminInEditor,
    page: RouteNames.MANAGE_AUTHORS,
  },
  [ApplicationMenuItems.MANAGE_BOOKS]: {
    icon: 'ico-library-outline',
    testId: 'menu-section books-seo',
    isVisible: isAdminInEditor,
    page: RouteNames.MANAGE_BOOKS,
  },
  [ApplicationMenuItems.MANAGE_GENRES]: {
    icon: 'ico-community',
    testId: 'menu-section genres',
    isVisible: isAdminInEditor,
    page: RouteNames.MANAGE_GENRES,
  },
  [ApplicationMenuItems.TESTS]: {
    icon: 'ico-task-line',
    testId: 'menu-section assessment',
    isVisible: (context) => isEditorMode(context) && isQor(context) && isEditorOrAdmin(context),
    page: RouteNames.TESTS,
  },
  [ApplicationMenuItems.GOOGLE_ANALYTICS]: {
    icon: 'ico-chart',
    testId: 'menu-section googleAnalytics',
    isVisible: isAdminInEditor,
    page: RouteNames.GOOGLE_ANALYTICS,
  },
}
