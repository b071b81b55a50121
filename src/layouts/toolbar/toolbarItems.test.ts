/*
 * Checks which items the toolbar shows, mostly along the full path: `getToolbarLayout` picks the
 * groups for a context, `listToolbarItems` filters each group, and `describeToolbar` flattens the
 * result into one string to compare. The last table skips the layout and asks `listToolbarItems`
 * about a single id. Every case names only its differences from `guestInLibrary`.
 */
import { expect, test } from 'vitest'
import { listToolbarItems } from './listToolbarItems'
import type { ToolbarContext } from './ToolbarContext'
import type { ToolbarItemId } from './toolbarItemRules'
import { getToolbarLayout } from './toolbarLayouts'

/**
 * The middle size differs from `wide` in hiding the sign-in buttons, which need `wide`, and from
 * `narrow` in keeping the buttons with text.
 */
const narrow = { narrow: true, normal: false, wide: false }
const normal = { narrow: false, normal: true, wide: false }
const wide = { narrow: false, normal: false, wide: true }

/**
 * The goal is enabled here, so a guest lacks `activityProgress` only because of `isGuestUser`. The
 * route names are plain strings that must equal the values in `RouteNames`, otherwise no item
 * would be highlighted.
 */
const guestInLibrary: ToolbarContext = {
  appState: 'library',
  mediaSize: wide,
  isGuestUser: true,
  isLoggedIn: false,
  isDevice: false,
  isEditor: false,
  isBlog: false,
  isVorla: false,
  isActivityGoalEnabled: true,
  isCompilationOpen: false,
  isPresentPublicationMounted: false,
  toolbarVisible: true,
}
const vorla = { isVorla: true }
const user = { isGuestUser: false, isLoggedIn: true }
/**
 * The hidden toolbar is what replaces the logo with `toLibrary` and shows the label of the recent
 * book. `searchInsideBook` also needs the mounted reader.
 */
const readingPage = { appState: 'slug', toolbarVisible: false, isPresentPublicationMounted: true }
/**
 * The toolbar is hidden as in the reader, but `toLibrary` and `recentlyOpenedLabel` exclude this
 * route by name.
 */
const article = { appState: 'articleSlug', toolbarVisible: false }
const editor = { isEditor: true }
const librarySetEditor = { isEditor: true, appState: 'developlibraryset-setId' }
/**
 * With no sizes at all, `narrow` and `wide` are both undefined. The text buttons remain, because
 * only a true `narrow` hides them, while the sign-in buttons disappear, because they need a true
 * `wide`. `downloadApp` checks for undefined explicitly.
 */
const notMounted = { mediaSize: {} }

/** Lists the class of the toolbar and the items of each group. Highlighted items are in brackets. */
function describeToolbar(changes: Partial<ToolbarContext>, hasAssessmentTitle = false): string {
  // The merge is shallow, so a `mediaSize` in the changes replaces the whole object. This is how
  // `notMounted` can empty it.
  const context = { ...guestInLibrary, ...changes }
  const { groups, contentClass } = getToolbarLayout(context, hasAssessmentTitle)
  const descriptions = groups.map((ids) =>
    listToolbarItems(ids, context)
      .map(({ id, isActive }) => (isActive ? `[${id}]` : id))
      .join(' '),
  )
  // An empty class or group still keeps its separators. A blog article with three empty groups
  // therefore gives ` |  |  | `, and an expected string also fixes the number of groups.
  return [contentClass, ...descriptions].join(' | ')
}

// On a narrow screen, for example, `appName`, `library` and `about` are hidden, which empties the
// middle group, and `library_icon` and `about_icon` appear in the last one. The search page shows
// `library_icon` even on a wide screen, but without brackets, because its only active route is the
// library. In layouts with a search field, some items are in two groups and so are listed twice.
test.each<[string, Partial<ToolbarContext>, string]>([
  ['a guest on a wide screen', {}, ' | logo appName | [library] about | signIn signUp book_icon avatar'],
  [
    'a guest on a medium screen',
    { mediaSize: normal },
    ' | logo appName | [library] about | book_icon avatar',
  ],
  [
    'a guest on a narrow screen',
    { mediaSize: narrow },
    ' | logo |  | [library_icon] about_icon book_icon avatar',
  ],
  [
    'a guest, before the toolbar is mounted',
    notMounted,
    ' | logo appName | [library] about | book_icon avatar',
  ],
  ['a signed-in user', user, ' | logo appName | [library] about | activityProgress book_icon avatar'],
  ['the about page', { appState: 'about' }, ' | logo appName | library [about] | book_icon avatar'],
  ['a book', readingPage, '-publication | toLibrary | recentlyOpenedLabel | searchInsideBook avatar'],
  [
    'a compilation of a signed-in user',
    { ...readingPage, ...user, isCompilationOpen: true },
    '-publication | toLibrary | recentlyOpenedLabel | activityProgress avatar',
  ],
  ['a blog article', { ...article, isBlog: true }, ' |  |  | '],
  ['the application for editors', editor, ' | logo appName |  | signIn signUp book_icon avatar'],
  ['the page that edits a library set', librarySetEditor, ' | toLibrary |  | signIn signUp book_icon avatar'],
  [
    'the search page',
    { appState: 'search' },
    '-search | logo appName | [searchHeader] | library_icon [advancedSearch] book_icon | library_icon [advancedSearch] book_icon avatar',
  ],
  [
    'the onboarding page',
    { appState: 'onboarding' },
    '-onboarding |  | onboardingPageTitle | onboardingBackButton',
  ],
  [
    'the Vorla edition',
    vorla,
    '-with-search-field | logo appName downloadApp | [fakeSearch] | downloadApp [library_icon] advancedSearch book_icon | [library_icon] advancedSearch book_icon avatar',
  ],
  [
    'the phone application of the Vorla edition',
    { ...vorla, isDevice: true, mediaSize: narrow },
    '-with-search-field | logo | [fakeSearch] | [library_icon] advancedSearch book_icon | [library_icon] advancedSearch book_icon avatar',
  ],
  [
    'a book in the Vorla edition',
    { ...vorla, ...readingPage },
    '-publication | toLibrary | recentlyOpenedLabel | searchInsideBook advancedSearch avatar',
  ],
  [
    'the list of books for editors of the Vorla edition',
    { ...vorla, ...editor, appState: 'booksList' },
    ' | logo appName |  | signIn signUp book_icon avatar',
  ],
])('the toolbar has the right items for %s', (_title, changes, expected) =>
  expect(describeToolbar(changes)).toBe(expected),
)

// The title is passed as the second argument and is not part of the context, so the same route is
// described once with it and once without.
test('the assessment page has its own toolbar as soon as it has a title', () => {
  const changes = { appState: 'assessment' }
  expect(describeToolbar(changes, true)).toBe(
    '-assessment |  | vocabularyAssessmentPageTitle | vocabularyAssessmentBackButton',
  )
  // Without a title, the page falls back to a layout with the logo. Only this part is compared,
  // since the other items do not matter here.
  expect(describeToolbar(changes)).toContain('logo appName')
})

// Tests the rules of single items, because the layouts above never show some of them.
test.each<[ToolbarItemId, Partial<ToolbarContext>, boolean]>([
  ['compilations', vorla, true],
  ['compilations', { ...vorla, mediaSize: narrow }, false],
  ['compilations', {}, false],
  ['compilations_icon', { ...vorla, mediaSize: narrow }, true],
  ['compilations_icon', { mediaSize: narrow }, false],
  ['advancedSearchMid', vorla, true],
  ['advancedSearchMid', { ...vorla, appState: 'manageUsers' }, false],
  ['about_icon', { ...vorla, mediaSize: narrow }, false],
  ['downloadApp', { ...vorla, ...notMounted }, false],
  ['signIn', { appState: 'verify_email' }, false],
  ['signIn', { isDevice: true }, false],
  ['activityProgress', { ...user, isActivityGoalEnabled: false }, false],
])('the toolbar item "%s" is visible with %o: %s', (id, changes, isVisible) =>
  expect(listToolbarItems([id], { ...guestInLibrary, ...changes })).toHaveLength(isVisible ? 1 : 0),
)
