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

const logger = getLogger('LinksHandlerService')
const { getAllParams, removeAllParams, removeParams } = CookieQueryParamsService

/** Tells what has come of a confirmation, also when nothing has. */
function showOutcome(store: AppStore, popupContext: ConfirmationTaskContext): void {
  const name = PopupNames.CONFIRMATION_TASK_POPUP
  void store.dispatch('ManagePopupStore/openPopup', { name, popupContext })
}

/** What follows a sign-in, or a confirmation without one. */
async function onAuthSuccess(
  store: AppStore,
  router: Router,
  confirmResult?: ConfirmResult,
  authResult?: AuthResult,
): Promise<void> {
  const { getters, commit, dispatch } = store
  commit('ProgressStore/resetStore')
  const { taskConfirmationHashCode: hashCode, isDevice } = getAllParams(router)
  void dispatch('LoginStore/showCongratulationPopupIfNeed', { confirmResult, authResult, hashCode })
  if (isDevice === 'true') return
  if (confirmResult?.data?.taskType !== 'ResetPassword') {
    await dispatch('LoginStore/routeAfterLogin', authResult)
    return
  }
  const name = getters['ContextStore/getDefaultRoute']
  const isElsewhere = getters['ContextStore/isEditorApp'] && getters['ContextStore/appState'] !== name
  removeAllParams(router)
  if (isElsewhere) void router.replace({ name })
}

async function finishOauth(store: AppStore, router: Router, parameters: LinkParameters): Promise<void> {
  const { link: loginInfo, isRequestedHere } = providerReturnUrl.consumeCode(parameters)
  if (!isRequestedHere && store.getters['UserStore/isLoggedIn']) {
    logger.warn('The answer of a provider that nobody here has asked was dropped')
    removeAllParams(router)
    return
  }
  if (loginInfo.error_code) {
    logger.error(`Get oauth error response by url: ${location.href}`)
    removeAllParams(router)
    return
  }
  try {
    const authResult = await store.dispatch('UserStore/performOauthLogin', { loginInfo, isRequestedHere })
    if (!isRequestedHere) store.commit('RecentBookStore/resetRecentBooks')
    await onAuthSuccess(store, router, undefined, authResult)
  } catch (error) {
    logger.error('Get error on handle oauth error:', error)
    removeAllParams(router)
  }
}

async function finishTask(
  store: AppStore,
  router: Router,
  taskConfirmationHashCode: string,
  outcome: ConfirmResult,
): Promise<void> {
  try {
    if (!outcome.data) throw new Error(outcome.message)
    // Whoever is signed in stays who he is: anybody may have sent him the link.
    if (outcome.data.taskType === 'RegisterUserProfile' && !store.getters['UserStore/isLoggedIn']) {
      const guestId = store.getters['UserStore/getUserId']
      const { user } = await store.dispatch('UserStore/loginByHashcode', { taskConfirmationHashCode })
      // What the guest of this device has read is in no account but his own.
      if (user.id !== guestId) store.commit('RecentBookStore/resetRecentBooks')
    }
    await onAuthSuccess(store, router, outcome)
    void store.dispatch('AssessmentStore/startActualizeAssessmentHistory')
  } catch (error) {
    logger.error('Unable to perform login by hashcode (expired link)', error)
    removeAllParams(router)
    showOutcome(store, { ...outcome, hashCode: taskConfirmationHashCode })
  }
}

async function confirmTask(store: AppStore, router: Router, link: LinkParameters): Promise<void> {
  const { taskConfirmationHashCode = '', confirm } = link
  try {
    const { data } = await store.dispatch('UserStore/confirmTask', { taskConfirmationHashCode, confirm })
    if (!data) throw new Error('The server has not answered')
    await finishTask(store, router, taskConfirmationHashCode, data)
  } catch (error) {
    // The code stays in the address: the page can be loaded again.
    logger.error('The link could not be confirmed:', error)
    await LocalizationService.loadFullEnglish()
    await store.dispatch('ManagePopupStore/openErrorToaster', {
      text: localize('ConfirmationPopup.error'),
    })
  }
}

async function followSignIn(store: AppStore, router: Router): Promise<void> {
  const link = getAllParams(router)
  if (link.state) await finishOauth(store, router, link)
  else if (link.taskConfirmationHashCode) await confirmTask(store, router, link)
  else if (link.access_token && store.getters['UserStore/isAuthenticated']) await onAuthSuccess(store, router)
}

/** An invitation to sign in, and to go on to one of our own pages afterwards. */
async function followInvitation(store: AppStore, router: Router): Promise<void> {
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

/** Acts on what the link that opened the application carries. */
export const LinksHandlerService = {
  async handle(store: AppStore, router: Router): Promise<void> {
    await followSignIn(store, router)
    await followInvitation(store, router)
  },
}
