import { AppModes, type AppMode } from '@/core/constants/application/AppModes'
import { ApplicationMenuItems as Item, type ApplicationMenuItem } from '@/layouts/menu/ApplicationMenuItems'

/**
 * The menu entries of each application mode, in their order. The blog has no menu. `menuItemRules` decides which of
 * them are visible. Some never are, for example `ADMIN_PANEL`, which is only visible outside the admin mode.
 */
export const menuItemsByMode: Record<AppMode, ApplicationMenuItem[]> = {
  [AppModes.READER]: [
    Item.LOGIN,
    Item.PROFILE,
    Item.HOME,
    Item.LIBRARY_READER,
    Item.COMPILATIONS,
    Item.ACTIVITY_DASHBOARD,
    Item.ASSESSMENTS,
    Item.EXPLORE,
    Item.BLOG,
    Item.FAVORITES,
    Item.SHARE,
    Item.CREATE_NEW_COURSE_SYLLABUS,
    Item.APPLICATION_SETTINGS,
    Item.CONTACT_US,
    Item.LOGOUT,
    Item.LIBRARY_CONTENT_EDITOR,
    Item.SHORTENER_EDITOR,
  ],
  [AppModes.EDITOR]: [
    Item.CREATE_NEW_LIBRARY_SET,
    Item.PROFILE,
    Item.LIBRARY_SET,
    Item.MANAGE_USERS,
    Item.BOOKS_LIST,
    Item.MANAGE_AUTHORS,
    Item.MANAGE_BOOKS,
    Item.MANAGE_GENRES,
    Item.GOOGLE_ANALYTICS,
    Item.TESTS,
    Item.LOGOUT,
    Item.LOGIN,
  ],
  [AppModes.ADMIN]: [
    Item.LIBRARY,
    Item.ADMIN_PANEL,
    Item.REPORTS,
    Item.LIBRARY_CONTENT_EDITOR,
    Item.PROFILE,
    Item.ABOUT,
    Item.LOGOUT,
  ],
  [AppModes.BLOG]: [],
}
