import type { Router } from 'vue-router'
import { mayLeavePage, resetLeavePermission } from '@/controls/popups/mayLeavePage'
import { PopupNames } from '@/core/constants/navigation/PopupNames'
import { RouteNames } from '@/core/constants/navigation/RouteNames'
import type { AppStore } from '@/core/store'
import { ApplicationMenuItems, type ApplicationMenuItem } from '@/layouts/menu/ApplicationMenuItems'
import { menuItemRules } from '@/layouts/menu/menuItemRules'
import { stopSearchLoading } from '@/layouts/stopSearchLoading'
import { GoogleAnalyticsUtils } from '@/platform/analytics/GoogleAnalyticsUtils'

type Handler = () => Promise<unknown>

const trackClick = (label: string): void => GoogleAnalyticsUtils.trackEvent('mainMenu', 'click', label)

/** Returns the handlers of the entries that do more than open a page or popup. */
function createSpecialHandlers(
  store: AppStore,
  router: Router,
): Partial<Record<ApplicationMenuItem, Handler>> {
  const { getters, dispatch } = store

  async function openSettings(): Promise<void> {
    trackClick('openPreferances')
    await router.push({ name: RouteNames.ACCOUNT_SETTINGS })
  }

  async function resumeReading(): Promise<void> {
    const item = getters['RecentBookStore/getLastRecentBookItem']
    if (!item) return
    const slug = getters['LibraryStore/getPublicationSlugById'](item.id) || item.id
    await router.push({ name: RouteNames.PRESENT_PUBLICATION, params: { slug } })
  }

  async function createLibrarySet(): Promise<void> {
    // Without this, the router would ask the user only after the set has been created.
    if (!(await mayLeavePage(store))) return
    try {
      const setId = await dispatch('LibraryStore/createSet')
      if (!setId) throw new Error('No library set was created')
      // Asks the user only if they have begun to write while the set was created.
      await router.push({ name: RouteNames.DEVELOP_LIBRARY_SET, params: { setId } })
    } catch {
      // The page stays open, so the user must be asked again before they lose unsaved text.
      resetLeavePermission()
      // The usual reason. Other failures show the same message.
      await dispatch('ManagePopupStore/openToaster', { text: 'You can create only one library set' })
    }
  }

  async function openSearch(): Promise<void> {
    await stopSearchLoading(store)
    trackClick('openSearch')
    await router.push({ name: RouteNames.SEARCH })
  }

  async function signOut(): Promise<void> {
    // Without this, the router would ask the user only after the session has ended.
    if (!(await mayLeavePage(store))) return
    try {
      await dispatch('UserStore/logout')
    } finally {
      // If the sign-out has failed, the user stays on this page, and must be asked again before they leave it.
      // Otherwise, `askBeforeLeaving` resets the permission when the next page opens.
      if (getters['UserStore/isLoggedIn']) resetLeavePermission()
    }
    trackClick('logOut')
  }

  async function openSharingPopup(): Promise<void> {
    trackClick('share')
    const linkToShare = `${getters['ContextStore/getClientReaderUrl']}about?`
    await dispatch('ManagePopupStore/openPopup', {
      name: PopupNames.SOCIAL_SHARING_POPUP,
      popupContext: { linkToShare },
    })
  }

  return {
    [ApplicationMenuItems.PROFILE]: openSettings,
    [ApplicationMenuItems.APPLICATION_SETTINGS]: openSettings,
    [ApplicationMenuItems.RESUME_READING]: resumeReading,
    [ApplicationMenuItems.CREATE_NEW_LIBRARY_SET]: createLibrarySet,
    [ApplicationMenuItems.EXPLORE]: openSearch,
    [ApplicationMenuItems.LOGOUT]: signOut,
    [ApplicationMenuItems.SHARE]: openSharingPopup,
    [ApplicationMenuItems.LIBRARY_CONTENT_EDITOR]: () =>
      dispatch('ContextStore/openUrl', { url: getters['ContextStore/getClientEditorUrl'] }),
    [ApplicationMenuItems.BLOG]: () =>
      dispatch('ContextStore/openUrl', { url: getters['ContextStore/getClientBlogUrl'] }),
  }
}

/** Returns a function that does what a click on a menu entry should do. */
export function createMenuClickHandler(
  store: AppStore,
  router: Router,
): (id: ApplicationMenuItem) => Promise<unknown> {
  const specialHandlers = createSpecialHandlers(store, router)

  async function openPageOrPopup(id: ApplicationMenuItem): Promise<void> {
    const { page, popup } = menuItemRules[id]
    if (page) await router.push({ name: page })
    if (popup) await store.dispatch('ManagePopupStore/openPopup', { name: popup })
  }

  return (id) => {
    const handleSpecialEntry = specialHandlers[id]
    return handleSpecialEntry ? handleSpecialEntry() : openPageOrPopup(id)
  }
}
