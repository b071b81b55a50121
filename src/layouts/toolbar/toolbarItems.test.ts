import { expect, test } from 'vitest'
import { listToolbarItems } from './listToolbarItems'
import type { ToolbarContext } from './ToolbarContext'
import type { ToolbarItemId } from './toolbarItemRules'
import { getToolbarLayout } from './toolbarLayouts'

const narrow = { narrow: true, normal: false, wide: false }
const normal = { narrow: false, normal: true, wide: false }
const wide = { narrow: false, normal: false, wide: true }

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
const reader = { appState: 'slug', toolbarVisible: false, isPresentPublicationMounted: true }
const article = { appState: 'articleSlug', toolbarVisible: false }
const editor = { isEditor: true }
const composer = { isEditor: true, appState: 'developlibraryset-setId' }
const notMounted = { mediaSize: {} }

function show(changes: Partial<ToolbarContext>, hasAssessmentTitle = false): string {
  const context = { ...guestInLibrary, ...changes }
  const { isEditor, isVorla, appState } = context
  const { groups, contentClass } = getToolbarLayout({
    routeName: appState,
    isEditor,
    isVorla,
    hasAssessmentTitle,
  })
  const shown = groups.map((ids) =>
    listToolbarItems(ids, context)
      .map(({ id, isActive }) => (isActive ? `[${id}]` : id))
      .join(' '),
  )
  return [contentClass, ...shown].join(' | ')
}

test.each<[string, Partial<ToolbarContext>, string]>([
  ['wide', {}, ' | logo appName | [library] about | signIn signUp book_icon avatar'],
  ['normal', { mediaSize: normal }, ' | logo appName | [library] about | book_icon avatar'],
  ['narrow', { mediaSize: narrow }, ' | logo |  | [library_icon] about_icon book_icon avatar'],
  ['before mounting', notMounted, ' | logo appName | [library] about | book_icon avatar'],
  ['a user', user, ' | logo appName | [library] about | activityProgress book_icon avatar'],
  ['about', { appState: 'about' }, ' | logo appName | library [about] | book_icon avatar'],
  ['a book', reader, '-publication | toLibrary | recentlyOpenedLabel | searchInsideBook avatar'],
  [
    'a compilation of a user',
    { ...reader, ...user, isCompilationOpen: true },
    '-publication | toLibrary | recentlyOpenedLabel | activityProgress avatar',
  ],
  ['an article', { ...article, isBlog: true }, ' |  |  | '],
  ['the editor', editor, ' | logo appName |  | signIn signUp book_icon avatar'],
  ['the composer', composer, ' | toLibrary |  | signIn signUp book_icon avatar'],
  [
    'search',
    { appState: 'search' },
    '-search | logo appName | [searchHeader] | library_icon [advancedSearch] book_icon | library_icon [advancedSearch] book_icon avatar',
  ],
  ['onboarding', { appState: 'onboarding' }, '-onboarding |  | onboardingPageTitle | onboardingBackButton'],
  [
    'second edition',
    vorla,
    '-with-search-field | logo appName downloadApp | [fakeSearch] | downloadApp [library_icon] advancedSearch book_icon | [library_icon] advancedSearch book_icon avatar',
  ],
  [
    'second edition, its phone application',
    { ...vorla, isDevice: true, mediaSize: narrow },
    '-with-search-field | logo | [fakeSearch] | [library_icon] advancedSearch book_icon | [library_icon] advancedSearch book_icon avatar',
  ],
  [
    'second edition, a book',
    { ...vorla, ...reader },
    '-publication | toLibrary | recentlyOpenedLabel | searchInsideBook advancedSearch avatar',
  ],
  [
    'second edition, the lists of its editor',
    { ...vorla, ...editor, appState: 'booksList' },
    ' | logo appName |  | signIn signUp book_icon avatar',
  ],
])('%s', (_, changes, expected) => expect(show(changes)).toBe(expected))

test('the assessment has a toolbar of its own as soon as it has a title', () => {
  const changes = { appState: 'assessment' }
  expect(show(changes, true)).toBe(
    '-assessment |  | vocabularyAssessmentPageTitle | vocabularyAssessmentBackButton',
  )
  expect(show(changes)).toContain('logo appName')
})

// The default layout shows these to nobody in the second edition's reader application.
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
])('%s with %o: %s', (id, changes, isShown) =>
  expect(listToolbarItems([id], { ...guestInLibrary, ...changes })).toHaveLength(isShown ? 1 : 0),
)
