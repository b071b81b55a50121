import { beforeEach, expect, test, vi } from 'vitest'
import { createMemoryHistory, createRouter } from 'vue-router'
import type { MenuItem } from '@/controls/menus/MenuItem'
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
const store = createStoreForTest({
  ManagePopupStore: { actions: { openPopup } },
  ContextStore: { getters: { getClientReaderUrl: () => 'https://reader.example/' } },
  UserStore: { actions: { logout } },
})
const routes = Object.values(RouteNames).map((name) => ({ path: `/${name}`, name, component: {} }))
const router = createRouter({ history: createMemoryHistory(), routes })

beforeEach(() => {
  AppMenuService.init({ router, store })
})

function createVisible(changes: Partial<MenuContext>): MenuItem[] {
  const context = { ...guest, ...changes }
  return AppMenuService.createMenuSections(menuItemsByMode[context.appMode], context).filter(
    (item) => item.isVisible,
  )
}

/** Disabled entries stand in brackets. */
const show = (changes: Partial<MenuContext>): string =>
  createVisible(changes)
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
    'a guest in a book',
    inReader,
    'Login home libraryReader compilations ActivityDashboard Assessments Explore blog Share ContactUs',
  ],
  ['a guest offline', offline, '(Login) compilations (ActivityDashboard) Explore (blog) (ContactUs)'],
  ['second edition', vorla, 'Login compilations ActivityDashboard Share ContactUs'],
  [
    'second edition on a phone',
    { ...vorla, ...narrow },
    'Login home libraryReader compilations ActivityDashboard Explore Share ContactUs',
  ],
  [
    'a user offline',
    { ...user, ...offline },
    'Profile compilations (ActivityDashboard) Explore (blog) (Favorites) ApplicationSettings (ContactUs) (Logout)',
  ],
  [
    'an administrator',
    admin,
    'Profile compilations ActivityDashboard Assessments Explore blog Favorites Share ApplicationSettings ContactUs Logout LibraryContentEditor ShortenerEditor',
  ],
  [
    'the editor mode of an administrator',
    { ...inEditor, isAdmin: true },
    'CreateNewLibrarySet (Profile) LibrarySet Users Books Authors BooksSEO Genres GoogleAnalytics Tests Logout',
  ],
  ['the editor mode of an editor', { ...inEditor, isEditor: true }, '(Profile) Books Tests Logout'],
  ['the admin mode', { ...admin, appMode: 'admin' }, 'LibraryContentEditor Profile About Logout'],
  ['the blog', { appMode: 'blog' }, ''],
])('%s', (_, changes, expected) => expect(show(changes)).toBe(expected))

test.each<[ApplicationMenuItem, Partial<MenuContext>, boolean]>([
  [Item.RESUME_READING, narrow, true],
  [Item.RESUME_READING, { ...narrow, appState: 'slug' }, false],
  [Item.RESUME_READING, { ...narrow, hasRecentItem: false }, false],
  [Item.LIBRARY_CONTENT_EDITOR, { ...admin, isNative: true }, false],
  [Item.LIBRARY_CONTENT_EDITOR, { ...admin, isDevice: true }, false],
  [Item.CREATE_NEW_LIBRARY_SET, { ...inEditor, isAdmin: true, isLibrarySetMissing: false }, false],
  [Item.LIBRARY, { ...inEditor, isAdmin: true, appState: 'booksList' }, true],
  [Item.LIBRARY_VIEW, { ...narrow, appState: 'extracts' }, true],
])('%s with %o: %s', (id, changes, isVisible) =>
  expect(AppMenuService.createMenuItem(id, { ...guest, ...changes }).isVisible).toBe(isVisible),
)

test('the account entry shows who is signed in', () => {
  const account = { ...user, userName: 'Wren', userDescription: 'wren@mail.example', userPicture: 'wren.png' }
  expect(AppMenuService.createMenuItem(Item.PROFILE, { ...guest, ...account })).toMatchObject({
    label: 'Wren',
    description: 'wren@mail.example',
    imgSrc: 'wren.png',
  })
})

test('entries lead to their page or popup, and sign out', async () => {
  const choose = (id: ApplicationMenuItem) => AppMenuService.createMenuItem(id, guest).handler()
  await choose(Item.FAVORITES)
  expect(router.currentRoute.value.name).toBe(RouteNames.FAVORITES)

  await choose(Item.CONTACT_US)
  expect(openPopup).toHaveBeenLastCalledWith(expect.anything(), { name: PopupNames.CONTACT_US_POPUP })
  await choose(Item.SHARE)
  expect(openPopup).toHaveBeenLastCalledWith(expect.anything(), {
    name: PopupNames.SOCIAL_SHARING_POPUP,
    popupContext: { linkToShare: 'https://reader.example/about?' },
  })

  await choose(Item.LOGOUT)
  expect(logout).toHaveBeenCalledOnce()
})
