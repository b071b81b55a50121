import type { Router } from 'vue-router'
import { LoginPopupStates } from '@/core/constants/account/LoginPopupStates'
import { PopupNames } from '@/core/constants/navigation/PopupNames'
import { CookieQueryParamsService, type LinkParameters } from '@/core/CookieQueryParamsService'
import { getLogger } from '@/core/logging/Logger'
import type { ActionPayload, AppStore } from '@/core/store'
import { decodeUrlText } from '@/core/utilities/decodeUrlText'
import { LocalizationService, localize } from '@/i18n/LocalizationService'
import type { ConfirmationTaskContext } from '@/session/ConfirmationTaskContext'
import { providerReturnUrl } from '@/session/signIn/providerReturnUrl'
import { redirectAfterLogin } from '@/session/signIn/redirectAfterLogin'
import type { ConfirmResult } from '@/session/UserService'

type AuthResult = ActionPayload<'LoginStore/routeAfterLogin'>

interface SuccessfulLink {
  /** Set if the link has confirmed a task, such as a registration. */
  confirmResult?: ConfirmResult
  /** Set if the user has returned from a sign-in provider. */
  authResult?: AuthResult
}

const logger = getLogger('LinksHandlerService')
const { getAllParams, removeAllParams, removeParams } = CookieQueryParamsService

/** Opens the popup that shows whether a confirmation has succeeded. */
function openConfirmationPopup(store: AppStore, popupContext: ConfirmationTaskContext): void {
  const name = PopupNames.CONFIRMATION_TASK_POPUP
  void store.dispatch('ManagePopupStore/openPopup', { name, popupContext })
}

async function showError(store: AppStore, messageKey: string): Promise<void> {
  await LocalizationService.loadAllEnglishMessages()
  await store.dispatch('ManagePopupStore/openErrorToaster', { text: localize(messageKey) })
}

/** Completes a sign-in or a confirmation: congratulates new users, and opens the next page. */
async function onAuthSuccess(
  store: AppStore,
  router: Router,
  { confirmResult, authResult }: SuccessfulLink = {},
): Promise<void> {
  const { getters, commit, dispatch } = store
  // The progress in the store can belong to another user.
  commit('ProgressStore/resetStore')
  const { taskConfirmationHashCode: hashCode, isDevice } = getAllParams(router)
  void dispatch('LoginStore/showCongratulationPopupIfNeed', { confirmResult, authResult, hashCode })
  // The phone application has opened this page in the browser only for the sign-in, so no other page follows.
  if (isDevice === 'true') return
  if (confirmResult?.data?.taskType !== 'ResetPassword') {
    await dispatch('LoginStore/routeAfterLogin', authResult)
    return
  }
  // The user sets a new password in the popup that has just been opened. In the reader application, the page stays.
  const name = getters['ContextStore/getDefaultRoute']
  const needsDefaultPage = getters['ContextStore/isEditorApp'] && getters['ContextStore/appState'] !== name
  removeAllParams(router)
  if (needsDefaultPage) void router.replace({ name })
}

/** Removes the provider's parameters from the URL, and shows an error, unless the user is signed in. */
async function showProviderError(store: AppStore, router: Router): Promise<void> {
  removeAllParams(router)
  // A user who is signed in has probably opened the URL a second time, for example with the button "Back", and does not
  // need to sign in again.
  if (!store.getters['UserStore/isLoggedIn']) await showError(store, 'App.Login.oauth.error')
}

/** Signs the user in with the parameters that a sign-in provider has added to the URL. */
async function handleProviderReturn(
  store: AppStore,
  router: Router,
  parameters: LinkParameters,
): Promise<void> {
  const loginInfo = providerReturnUrl.findLoginInfo(parameters)
  if (!loginInfo) {
    logger.warn('Ignored a sign-in response that this browser did not request')
    await showProviderError(store, router)
    return
  }
  if (loginInfo.error_code) {
    logger.error(`Get oauth error response by url: ${location.href}`)
    removeAllParams(router)
    return
  }
  try {
    const authResult = await store.dispatch('UserStore/performOauthLogin', { loginInfo })
    providerReturnUrl.forgetCode()
    await onAuthSuccess(store, router, { authResult })
  } catch (error) {
    logger.error('Get error on handle oauth error:', error)
    await showProviderError(store, router)
  }
}

/** Signs in if the link has confirmed a registration. `result` is the server's response to the code of the link. */
async function finishConfirmation(
  store: AppStore,
  router: Router,
  taskConfirmationHashCode: string,
  result: ConfirmResult,
): Promise<void> {
  try {
    if (!result.data) throw new Error(result.message)
    // The link can come from a stranger, so it must not change the account of a signed-in user.
    if (result.data.taskType === 'RegisterUserProfile' && !store.getters['UserStore/isLoggedIn']) {
      const guestId = store.getters['UserStore/getUserId']
      const { user } = await store.dispatch('UserStore/loginByHashcode', { taskConfirmationHashCode })
      // The recent books of this device's guest do not belong to another user.
      if (user.id !== guestId) store.commit('RecentBookStore/resetRecentBooks')
    }
    await onAuthSuccess(store, router, { confirmResult: result })
    void store.dispatch('AssessmentStore/startActualizeAssessmentHistory')
  } catch (error) {
    logger.error('Unable to perform login by hashcode (expired link)', error)
    removeAllParams(router)
    openConfirmationPopup(store, { ...result, hashCode: taskConfirmationHashCode })
  }
}

/** Confirms a task, such as a registration, with the code of a link from an email. */
async function handleConfirmationLink(store: AppStore, router: Router, link: LinkParameters): Promise<void> {
  const { taskConfirmationHashCode = '', confirm } = link
  try {
    const { data } = await store.dispatch('UserStore/confirmTask', { taskConfirmationHashCode, confirm })
    if (!data) throw new Error('Empty response from the server')
    await finishConfirmation(store, router, taskConfirmationHashCode, data)
  } catch (error) {
    // The code stays in the URL, so that the user can try again by reloading the page.
    logger.error('The link could not be confirmed:', error)
    await showError(store, 'ConfirmationPopup.error')
  }
}

/**
 * Handles a link according to its parameters. A link with only `access_token` does not sign the user in. It only starts
 * the steps that follow a sign-in.
 */
async function handleSignInLink(store: AppStore, router: Router): Promise<void> {
  const link = getAllParams(router)
  if (link.state) await handleProviderReturn(store, router, link)
  else if (link.taskConfirmationHashCode) await handleConfirmationLink(store, router, link)
  else if (link.access_token && store.getters['UserStore/isAuthenticated']) await onAuthSuccess(store, router)
}

/** Opens the sign-in popup if the link asks for it. `redirect` is the URL to open after the sign-in. */
async function handleInvitation(store: AppStore, router: Router): Promise<void> {
  const { connect, redirect } = getAllParams(router)
  if (!connect || !redirect) return
  redirectAfterLogin.saveUrl(store, decodeUrlText(redirect))
  removeParams(router, ['connect', 'redirect'])
  const initState = connect === 'login' ? LoginPopupStates.LOGIN_BY_EMAIL : LoginPopupStates.REGISTRATION
  await store.dispatch('ManagePopupStore/openPopup', {
    name: PopupNames.CONNECT,
    popupContext: { initState },
  })
}

/** Handles the parameters of the link that has opened the application: signs in, confirms or invites to sign in. */
export const LinksHandlerService = {
  async handle(store: AppStore, router: Router): Promise<void> {
    await handleSignInLink(store, router)
    await handleInvitation(store, router)
  },
}
