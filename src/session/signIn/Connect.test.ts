import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { ManagePopupStore } from '@/controls/popups/ManagePopupStore'
import { setAppRouter } from '@/core/appRouter'
import { LoginPopupStates } from '@/core/constants/account/LoginPopupStates'
import { PopupNames } from '@/core/constants/navigation/PopupNames'
import { createStoreForTest } from '@/core/createStoreForTest'
import { createResponseForTest } from '@/data/createResponseForTest'
import { MediaDetectorStore } from '@/layouts/MediaDetectorStore'
import { mountForTest } from '@/layouts/mountForTest'
import Connect from '@/session/signIn/Connect.vue'
import { LoginStore } from '@/session/signIn/LoginStore'
import { UserService } from '@/session/UserService'

test('signing in after requesting a new password still runs the callback of the popup', async () => {
  const store = createStoreForTest({
    LoginStore,
    ManagePopupStore,
    ContextStore: { getters: { brandName: () => 'Lanternbook' } },
    MediaDetectorStore,
    ProgressStore: { mutations: { resetStore: () => undefined } },
    RecentBookStore: { mutations: { resetRecentBooks: () => undefined } },
    UserStore: {
      getters: { isLoggedIn: () => true, getUserSegmentationData: () => ({}) },
      actions: { fetchUserSegmentationData: async () => true },
    },
  })
  vi.spyOn(UserService, 'resetPasswordTask').mockResolvedValue(createResponseForTest({ status: 'OK' }))
  const loginCallback = vi.fn()
  const initState = LoginPopupStates.FORGOT_PASSWORD
  const popupContext = { initState, needRouteChange: false, loginCallback }
  await store.dispatch('ManagePopupStore/openPopup', { name: PopupNames.CONNECT, popupContext })
  const { router } = await mountForTest(Connect, { store, props: { popupContext } })
  setAppRouter(router)
  await page.getByRole('textbox').fill('ann@x.example')
  await page.getByRole('button', { name: 'Send link' }).click()
  await page.getByRole('button', { name: 'Ok, thanks' }).click()
  await store.dispatch('LoginStore/handleAuthResult', { status: 'loggedIn', isRegistered: false })
  expect(loginCallback).toHaveBeenCalledOnce()
})
