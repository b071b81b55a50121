import { RouteNames } from '@/core/constants/navigation/RouteNames'
import type { ToolbarContext } from '@/layouts/toolbar/ToolbarContext'
import type { ToolbarItemId } from '@/layouts/toolbar/toolbarItemRules'

export interface ToolbarLayout {
  contentClass: string
  /** Groups of items, from the start to the end of the toolbar. */
  groups: ToolbarItemId[][]
}

const defaultGroups: ToolbarItemId[][] = [
  ['logo', 'appName', 'toLibrary'],
  ['library', 'compilations', 'about', 'advancedSearchMid', 'recentlyOpenedLabel'],
  [
    'signIn',
    'signUp',
    'library_icon',
    'compilations_icon',
    'about_icon',
    'searchInsideBook',
    'advancedSearch',
    'activityProgress',
    'book_icon',
    'avatar',
  ],
]

/**
 * For the search page. The third and the fourth group contain the same icons, as in `searchFieldGroups`. Each screen
 * shows them once: `SearchToolbar.css` hides the third group on wide screens, and the icons of the fourth on others.
 */
const searchPageGroups: ToolbarItemId[][] = [
  ['logo', 'appName'],
  ['searchHeader'],
  ['library_icon', 'advancedSearch', 'book_icon'],
  ['library_icon', 'advancedSearch', 'book_icon', 'activityProgress', 'avatar'],
]

/**
 * For most pages of the Vorla edition, which have a search field in the toolbar. `downloadApp` is shown next to the
 * name or, on narrow screens, among the icons.
 */
const searchFieldGroups: ToolbarItemId[][] = [
  ['logo', 'appName', 'downloadApp'],
  ['fakeSearch'],
  ['downloadApp', 'library_icon', 'advancedSearch', 'book_icon'],
  ['library_icon', 'advancedSearch', 'book_icon', 'avatar'],
]

const assessmentGroups: ToolbarItemId[][] = [
  [],
  ['vocabularyAssessmentPageTitle'],
  ['vocabularyAssessmentBackButton'],
]

const onboardingGroups: ToolbarItemId[][] = [[], ['onboardingPageTitle'], ['onboardingBackButton']]

/** Returns the groups of items for a page. Some of the items can be hidden, see `toolbarItemRules`. */
export function getToolbarLayout(
  { appState: routeName, isEditor, isVorla }: ToolbarContext,
  hasAssessmentTitle: boolean,
): ToolbarLayout {
  if (routeName === RouteNames.SEARCH) return { contentClass: '-search', groups: searchPageGroups }
  if (routeName === RouteNames.ASSESSMENT && hasAssessmentTitle) {
    return { contentClass: '-assessment', groups: assessmentGroups }
  }
  if (routeName === RouteNames.ONBOARDING) return { contentClass: '-onboarding', groups: onboardingGroups }
  if (routeName === RouteNames.PRESENT_PUBLICATION) {
    return { contentClass: '-publication', groups: defaultGroups }
  }
  if (isVorla && !isEditor) return { contentClass: '-with-search-field', groups: searchFieldGroups }
  return { contentClass: '', groups: defaultGroups }
}
