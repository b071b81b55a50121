import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { effectScope } from 'vue'
import { createMemoryHistory, createRouter } from 'vue-router'
import type { MenuItem } from '@/controls/menus/MenuItem'
import { shouldAskBeforeLeaving } from '@/controls/popups/mayLeavePage'
import { protectUnsavedText } from '@/controls/popups/unsavedText'
import { PopupNames } from '@/core/constants/navigation/PopupNames'
import { RouteNames } from '@/core/constants/navigation/RouteNames'
import { createStoreForTest } from '@/core/createStoreForTest'
import { ApplicationMenuItems as Item, type ApplicationMenuItem } from './ApplicationMenuItems'
import { AppMenuService } from './AppMenuService'
import type { MenuContext } from './MenuContext'
import { menuItemsByMode } from './menuItemsByMode'

const guest: MenuContext = {
  currentRouteName: 'library',
  appState: 'library',
  isNarrow: false,
  isGuestUser: true,
  isAdmin: false,
  isEditor: false,
  isOnline: true,
  brand: 'qor',
  appMode: 'reader',
  isNative: false,
  isDevice: false,
  isLibrarySetSupported: true,
  isLibrarySetMissing: true,
  hasRecentItem: true,
}
const narrow = { isNarrow: true }
const vorla = { brand: 'vorla' } as const
const offline = { isOnline: false }
const user = { isGuestUser: false }
const admin = { ...user, isAdmin: true }
const inEditor = { ...user, appMode: 'editor' } as const
const inReader = { currentRouteName: 'slug', appState: 'slug' }

const openPopup = vi.fn(async () => {})
const logout = vi.fn(async () => {})
const createSet = vi.fn(async () => 'set')
const store = createStoreForTest({
  ManagePopupStore: { actions: { openPopup } },
  ContextStore: { getters: { getClientReaderUrl: () => 'https://reader.example/' } },
  LibraryStore: { actions: { createSet } },
  UserStore: { actions: { logout } },
})
const routes = Object.values(RouteNames).map((name) => ({ path: `/${name}`, name, component: {} }))
const router = createRouter({ history: createMemoryHistory(), routes })

beforeEach(() => {
  AppMenuService.init({ router, store })
})

function createVisibleItems(changes: Partial<MenuContext>): MenuItem[] {
  const context = { ...guest, ...changes }
  return AppMenuService.createMenuSections(menuItemsByMode[context.appMode], context).filter(
    (item) => item.isVisible,
  )
}

/** Lists the visible entries. Those that are disabled are in brackets. */
const describeMenu = (changes: Partial<MenuContext>): string =>
  createVisibleItems(changes)
    .map(({ id, disabled }) => (disabled ? `(${id})` : id))
    .join(' ')

test.each<[string, Partial<MenuContext>, string]>([
  ['a guest', {}, 'Login compilations ActivityDashboard Assessments Explore blog Share ContactUs'],
  [
    'a guest on a phone',
    narrow,
    'Login home libraryReader compilations ActivityDashboard Assessments Explore blog Share ContactUs',
  ],
  [
    'a guest who reads a book',
    inReader,
    'Login home libraryReader compilations ActivityDashboard Assessments Explore blog Share ContactUs',
  ],
  ['a guest who is offline', offline, '(Login) compilations (ActivityDashboard) Explore (blog) (ContactUs)'],
  ['a guest of the Vorla edition', vorla, 'Login compilations ActivityDashboard Share ContactUs'],
  [
    'a guest of the Vorla edition on a phone',
    { ...vorla, ...narrow },
    'Login home libraryReader compilations ActivityDashboard Explore Share ContactUs',
  ],
  [
    'a signed-in user who is offline',
    { ...user, ...offline },
    'Profile compilations (ActivityDashboard) Explore (blog) (Favorites) ApplicationSettings (ContactUs) (Logout)',
  ],
  [
    'an administrator',
    admin,
    'Profile compilations ActivityDashboard Assessments Explore blog Favorites Share ApplicationSettings ContactUs Logout LibraryContentEditor ShortenerEditor',
  ],
  [
    'an administrator in editor mode',
    { ...inEditor, isAdmin: true },
    'CreateNewLibrarySet (Profile) LibrarySet Users Books Authors BooksSEO Genres GoogleAnalytics Tests Logout',
  ],
  ['an editor in editor mode', { ...inEditor, isEditor: true }, '(Profile) Books Tests Logout'],
  [
    'an administrator in admin mode',
    { ...admin, appMode: 'admin' },
    'LibraryContentEditor Profile About Logout',
  ],
  ['the blog', { appMode: 'blog' }, ''],
])('the menu has the right entries for %s', (_title, changes, expected) =>
  expect(describeMenu(changes)).toBe(expected),
)

test.each<[ApplicationMenuItem, Partial<MenuContext>, boolean]>([
  [Item.RESUME_READING, narrow, true],
  [Item.RESUME_READING, { ...narrow, appState: 'slug' }, false],
  [Item.RESUME_READING, { ...narrow, hasRecentItem: false }, false],
  [Item.LIBRARY_CONTENT_EDITOR, { ...admin, isNative: true }, false],
  [Item.LIBRARY_CONTENT_EDITOR, { ...admin, isDevice: true }, false],
  [Item.CREATE_NEW_LIBRARY_SET, { ...inEditor, isAdmin: true, isLibrarySetMissing: false }, false],
  [Item.LIBRARY, { ...inEditor, isAdmin: true, appState: 'booksList' }, true],
  [Item.LIBRARY_VIEW, { ...narrow, appState: 'extracts' }, true],
])('the menu entry "%s" is visible with %o: %s', (id, changes, isVisible) =>
  expect(AppMenuService.createMenuItem(id, { ...guest, ...changes }).isVisible).toBe(isVisible),
)

test('the account entry shows the name, email address and photo of the user', () => {
  const account = { ...user, userName: 'Wren', userDescription: 'wren@mail.example', userPicture: 'wren.png' }
  expect(AppMenuService.createMenuItem(Item.PROFILE, { ...guest, ...account })).toMatchObject({
    label: 'Wren',
    description: 'wren@mail.example',
    imgSrc: 'wren.png',
  })
})

test('menu entries open their page or popup, or sign the user out', async () => {
  const clickEntry = (id: ApplicationMenuItem) => AppMenuService.createMenuItem(id, guest).handler()
  await clickEntry(Item.FAVORITES)
  expect(router.currentRoute.value.name).toBe(RouteNames.FAVORITES)

  await clickEntry(Item.CONTACT_US)
  expect(openPopup).toHaveBeenLastCalledWith(expect.anything(), { name: PopupNames.CONTACT_US_POPUP })
  await clickEntry(Item.SHARE)
  expect(openPopup).toHaveBeenLastCalledWith(expect.anything(), {
    name: PopupNames.SOCIAL_SHARING_POPUP,
    popupContext: { linkToShare: 'https://reader.example/about?' },
  })

  await clickEntry(Item.LOGOUT)
  expect(logout).toHaveBeenCalledOnce()
})

test('an editor who begins to write while a library set is created is asked before the page closes', async () => {
  const scope = effectScope()
  onTestFinished(() => scope.stop())
  createSet.mockImplementation(async () => {
    scope.run(() => protectUnsavedText(() => true))
    return 'set'
  })
  const isUserAsked = vi.fn(shouldAskBeforeLeaving)
  onTestFinished(router.beforeEach(() => void isUserAsked()))
  await AppMenuService.createMenuItem(Item.CREATE_NEW_LIBRARY_SET, guest).handler()
  expect(isUserAsked).toHaveReturnedWith(true)
})
