import { afterEach, beforeAll, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { effectScope, ref } from 'vue'
import { AssetsManager } from '@/assets/AssetsManager'
import { protectUnsavedText } from '@/controls/popups/unsavedText'
import { BuiltInConfiguration } from '@/core/configuration/BuiltInConfiguration'
import { createStoreForTest } from '@/core/createStoreForTest'
import { AppSettings } from '@/core/settings/AppSettings'
import { UnifiedSettingService } from '@/core/settings/UnifiedSettingService'
import { CookieUtils } from '@/core/storage/CookieUtils'
import type { RootStore } from '@/core/store'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'
import { agentService } from '@/data/agent/agentService'
import { createResponseForTest } from '@/data/createResponseForTest'
import type { HttpResponse } from '@/data/fetchResponse'
import { drafts } from '@/data/drafts'
import { HttpFailure } from '@/data/HttpFailure'
import { RestClient } from '@/data/RestClient'
import { createSavedSet } from '@/data/savedSet'
import { OnlineStatusMonitor } from '@/platform/OnlineStatusMonitor'
import { goToUrl } from '@/session/goToUrl'
import { renewSession } from '@/session/renewSession'
import { sessionListeners } from '@/session/sessionListeners'
import { providerReturnUrl } from '@/session/signIn/providerReturnUrl'
import { UserService } from '@/session/UserService'
import { endedSessions } from '@/session/endedSessions'
import { UserStore } from '@/session/UserStore'
import { getTestServer } from '../../sample/server/testing/getTestServer'

vi.mock('@/session/goToUrl', () => ({ goToUrl: vi.fn() }))

const server = getTestServer()
const image = new Blob([Uint8Array.of(0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a)], {
  type: 'image/png',
})
const setCredentials = vi.spyOn(agentService, 'setCredentials')
const logout = vi.spyOn(agentService, 'logout')
const resetLibrary = vi.fn(() => Promise.resolve())

let store: RootStore
let shownErrors: unknown[]
const isOnline = ref(true)
let returnUrl: string | undefined

/** Creates the store again, as after a reload. Local storage and cookies stay. */
function simulatePageLoad(): void {
  store = createStoreForTest({
    UserStore,
    ContextStore: {
      getters: {
        isOnline: () => isOnline.value,
        isNeedAutoLogin: () => true,
        isDevice: () => false,
        appState: () => 'slug',
      },
    },
    OpenParameterStore: { getters: { getPublicationType: () => 'Book' } },
    ProgressStore: { getters: { getReadingArea: () => null }, mutations: { resetStore: () => undefined } },
    SubscriptionStore: { mutations: { resetStore: () => undefined } },
    RecentBookStore: { mutations: { resetRecentBooks: () => undefined } },
    FavouritePublicationsStore: { mutations: { setFavouritePublications: () => undefined } },
    ReadingSettingsStore: { actions: { resetReadingSettings: async () => undefined } },
    OpenManagePublicationsStore: { actions: { reset: async () => undefined } },
    LibraryStore: { actions: { destroyStates: async () => undefined }, onSignOut: resetLibrary },
    ManagePopupStore: {
      getters: { getPopupContext: () => () => ({ returnUrl }) },
      actions: {
        openErrorToaster: async (_store, { text }) => void shownErrors.push(text),
        openSystemExceptionToaster: async () => void shownErrors.push('exception'),
      },
    },
  })
}

/** Returns the value of a getter of `UserStore`. */
const get = <Name extends keyof typeof UserStore.getters>(name: Name) => store.getters[`UserStore/${name}`]

async function signInAnn(): Promise<void> {
  const about = { roles: ['Teacher'], ageRange: [18, 99], language: 'FA' }
  const account = { id: 'ann', name: 'Ann', email: 'ann@x.example', about }
  const session = await server.call('signIn', account)
  const result = { ...session, status: 'loggedIn', message: '', isRegistered: false } as const
  await store.dispatch('UserStore/fillServerUser', result)
}

/** Signs in to an existing account. The server accepts the password. */
async function signInWithPassword(id: string): Promise<void> {
  const body = { ...(await server.call('signIn', { id, name: id })), isRegistered: true }
  await server.call('intercept', { url: 'session/email', times: 1, response: { body } })
  const loginInfo = { userName: `${id}@x.example`, password: 'p' }
  await store.dispatch('UserStore/loginByEmail', { loginInfo })
}

beforeAll(async () => {
  RestClient.init({ serverUrl: BuiltInConfiguration.serverUrl, parameters: BuiltInConfiguration })
  await UserService.init({ serverUrl: BuiltInConfiguration.serverUrl, parameters: BuiltInConfiguration })
})

beforeEach(async () => {
  vi.clearAllMocks()
  setCredentials.mockResolvedValue()
  logout.mockResolvedValue()
  localStorage.clear()
  ;['session', 'guest_session'].forEach(UnifiedSettingService.clearGroup)
  CookieUtils.deleteAllCookies()
  await server.startNewBackEnd()
  shownErrors = []
  simulatePageLoad()
})

afterEach(() => {
  vi.useRealTimers()
  OnlineStatusMonitor.setOnline()
  isOnline.value = true
})

test('a guest session starts automatically, even if a response is lost, and a reload restores it', async () => {
  await server.call('intercept', { url: 'skiplogin', times: 1, loseResponse: true })
  await store.dispatch('UserStore/guestAutoLoginIfNeed')
  const [id, runId] = [get('getUserId'), get('getRunId')]
  expect([get('isGuestUser'), get('isLoggedIn')]).toEqual([true, false])
  expect(setCredentials).toHaveBeenCalledExactlyOnceWith(
    expect.objectContaining({ id, sync: expect.objectContaining({ prefix: expect.any(String) }) }),
    { startWithInitData: true, withGuestWork: false },
  )
  expect(CookieUtils.getCookie('isGuest')).toBe('true')
  expect(document.cookie).not.toContain('"pass"')

  const setRunId = vi.spyOn(AssetsManager, 'setRunId')
  sessionListeners.onUserSet = vi.fn()
  simulatePageLoad()
  void store.dispatch('UserStore/fillUserFromDb')
  expect([get('getUserId'), get('getRunId'), get('isAuthenticated')]).toEqual([id, runId, true])
  expect(setRunId).toHaveBeenCalledWith(runId)
  expect(sessionListeners.onUserSet).toHaveBeenCalledWith(id)
  const { data } = await store.dispatch('UserStore/validateUserSession')
  expect(data).toEqual({ valid: true })
})

test('if the server has ended the session of a guest, requests are repeated in a new one', async () => {
  RestClient.setSessionRenewal((runId) => renewSession(store, runId))
  await store.dispatch('UserStore/guestAutoLoginIfNeed')
  const id = get('getUserId')
  await RestClient.restRequest('delete', 'Session', '', { SID: get('getSessionId') })
  const sendRequest = () => RestClient.restRequest('get', 'UserSegmentationData', 'getUserSegmentationData')
  const responses = await Promise.all([sendRequest(), sendRequest()])
  RestClient.setSessionRenewal(undefined)
  expect([...responses.map(({ data }) => data), get('getUserId')]).toEqual([{}, {}, id])
})

test('a guest whose session has ended since they signed up can request the email again, and keeps their id', async () => {
  RestClient.setSessionRenewal((runId) => renewSession(store, runId))
  onTestFinished(() => RestClient.setSessionRenewal(undefined))
  await store.dispatch('UserStore/guestAutoLoginIfNeed')
  const id = get('getUserId')
  const registrationInfo = { email: 'a@x.example', name: 'A', password: 'Secret01', confirm: true } as const
  await store.dispatch('UserStore/register', { registrationInfo })
  await RestClient.restRequest('delete', 'Session', '', { SID: get('getSessionId') })
  await store.dispatch('UserStore/register', { registrationInfo })
  expect(await server.call('consumeEmails')).toHaveLength(2)
  expect(get('getUserId')).toBe(id)
})

test('a late refusal in an expired session is repeated in the new session of the same user, but of no other', async () => {
  await store.dispatch('UserStore/guestAutoLoginIfNeed')
  const guestRunId = get('getRunId')
  await store.dispatch('UserStore/logout')
  expect(await renewSession(store, guestRunId)).toBe(true)
  await signInAnn()
  expect(await renewSession(store, guestRunId)).toBe(false)
})

test('a request of a user who has signed out is not repeated in the session of the next user', async () => {
  await signInAnn()
  const runId = get('getRunId')
  vi.spyOn(UserService, 'checkSessionByRunId').mockImplementationOnce(async () => {
    await store.dispatch('UserStore/logout')
    return createResponseForTest({ valid: false })
  })
  expect(await renewSession(store, runId)).toBe(false)
  expect(get('isGuestUser')).toBe(true)
  expect(await renewSession(store, runId)).toBe(false)
})

test('a message says that the session has ended, but only once, and not while a reload would delete a text', async () => {
  await signInAnn()
  await RestClient.restRequest('delete', 'Session', '', { SID: get('getSessionId') })
  const editor = effectScope()
  editor.run(() => protectUnsavedText(() => true))
  await renewSession(store, get('getRunId'))
  expect(shownErrors).toEqual([])
  editor.stop()
  await renewSession(store, get('getRunId'))
  await renewSession(store, get('getRunId'))
  expect(shownErrors).toHaveLength(1)
})

test('a stored session without a user is not restored', async () => {
  await UnifiedSettingService.setSetting('session', 'SID', 's')
  await store.dispatch('UserStore/fillUserFromDb')
  expect(get('isAuthenticated')).toBe(false)
})

test('without a server, a guest gets a local session, and a real one is requested every 5 minutes', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  sessionListeners.onUserSet = vi.fn()
  const skipLogin = vi.spyOn(UserService, 'skipLogin').mockResolvedValue(undefined)
  void UnifiedSettingService.setSetting('guest_session', 'guest_userId', 'g1')
  expect(await store.dispatch('UserStore/skipLogin')).toBe('loggedIn')
  expect([get('getSessionId'), get('isGuestUser'), get('getRunId')]).toEqual([
    'local-fake-session-id',
    true,
    '',
  ])
  expect(UnifiedSettingService.getSetting('guest_session', 'guest_userId')).toBe('g1')
  expect(sessionListeners.onUserSet).toHaveBeenCalledWith('g1')
  expect(await renewSession(store, '')).toBe(false)

  await store.dispatch('UserStore/startActualizeUser')
  await store.dispatch('UserStore/startActualizeUser')
  vi.advanceTimersByTime(299_999)
  expect(skipLogin).toHaveBeenCalledTimes(1)
  vi.advanceTimersByTime(1)
  expect(skipLogin).toHaveBeenCalledTimes(2)
  vi.advanceTimersByTime(300_000)
  expect(skipLogin).toHaveBeenCalledTimes(3)
  await store.dispatch('UserStore/stopActualizeUser')
  vi.advanceTimersByTime(900_000)
  expect(skipLogin).toHaveBeenCalledTimes(3)
  skipLogin.mockRestore()
})

test('a guest session that arrives after the user has signed in is ignored', async () => {
  const response = PromiseUtils.createDeferred<HttpResponse<never>>()
  const request = vi.spyOn(RestClient, 'restRequest').mockReturnValueOnce(response.promise)
  const guestSignIn = store.dispatch('UserStore/skipLogin')
  await signInAnn()
  const user = { id: 'g', userId: 'g', active: 'Unknown' }
  response.resolve(createResponseForTest({ sessionId: 's', runId: 'late', user }))
  await guestSignIn
  request.mockRestore()
  expect([get('getUserId'), get('isLoggedIn')]).toEqual(['ann', true])
  expect(localStorage.getItem('session_session')).not.toContain('late')
})

test('only a valid code of an emailed link closes the documents of the previous user and signs in', async () => {
  await signInAnn()
  const login = { taskConfirmationHashCode: 'used' }
  await expect(store.dispatch('UserStore/loginByHashcode', login)).rejects.toBeUndefined()
  expect(logout).not.toHaveBeenCalled()
  expect([get('getUserId'), get('isLoggedIn')]).toEqual(['ann', true])

  const user = { id: 'ben', userId: 'ben', active: 'Approved', sync: { user: 'b', pass: 'p', prefix: 'x' } }
  const body = { sessionId: 's', runId: 'r', isRegistered: true, user }
  await server.call('intercept', { url: 'session/hashcode', response: { body } })
  await store.dispatch('UserStore/loginByHashcode', login)
  expect(get('getUserId')).toBe('ben')
  const [logoutOrder] = logout.mock.invocationCallOrder
  expect(logoutOrder).toBeLessThan(setCredentials.mock.invocationCallOrder.at(-1) ?? 0)
})

test.each([
  [
    'with a password',
    'session/email',
    () =>
      store.dispatch('UserStore/loginByEmail', { loginInfo: { userName: 'ben@x.example', password: 'p' } }),
    true,
  ],
  [
    'with a provider',
    'session/oauth',
    () => store.dispatch('UserStore/performOauthLogin', { loginInfo: { state: 'google' } }),
    true,
  ],
  [
    "with an emailed link, which can lead to a stranger's account",
    'session/hashcode',
    () => store.dispatch('UserStore/loginByHashcode', { taskConfirmationHashCode: 'c' }),
    false,
  ],
])("after a sign-in %s, the account gets the guest's work only if that is safe", async (...row) => {
  const [, url, signIn, withGuestWork] = row
  const body = { ...(await server.call('signIn', { id: 'ben', name: 'Ben' })), isRegistered: true }
  await server.call('intercept', { url, response: { body } })
  await signIn()
  expect(setCredentials.mock.lastCall?.[1]).toEqual({ startWithInitData: true, withGuestWork })
})

test('after a sign-in, the settings of the account replace those of the guest, even if they are older', async () => {
  UnifiedSettingService.init({ parameters: BuiltInConfiguration })
  await UnifiedSettingService.setSetting('ReaderSettings', 'highlightMode', 'Underline')
  await signInWithPassword('ben')
  UnifiedSettingService.applyRemoteSettings({
    userSettings: { ReaderSettings: { highlightMode: 'Highlight' } },
    settingTimes: { ReaderSettings: { highlightMode: 1 } },
  })
  expect(UnifiedSettingService.getSetting('ReaderSettings', 'highlightMode')).toBe('Highlight')
})

test.each([
  ['a wrong password', 'a refusal', { body: { message: 'No' } }, undefined],
  ['a wrong password', 'status 401', { status: 401 }, undefined],
  ['a failed request', 'status 503', { status: 503 }, expect.any(HttpFailure)],
])('signing in with a password reports %s after %s', async (_outcome, _response, answer, error) => {
  await server.call('intercept', { url: 'session/email', response: answer })
  const loginInfo = { userName: 'ann@x.example', password: 'p' }
  await expect(store.dispatch('UserStore/loginByEmail', { loginInfo })).rejects.toEqual(error)
  expect(OnlineStatusMonitor.checkIsOnline()).toBe(true)
})

test('if the server refuses a profile, the old name and photo stay', async () => {
  await signInAnn()
  await store.dispatch('UserStore/changeUserPhoto', { blob: image })
  expect(await store.dispatch('UserStore/updateUserData', {})).toBeUndefined()
  const oldHash = get('getUserPhotoHash') ?? ''
  expect((await fetch(get('getUserPhoto')(oldHash))).status).toBe(200)

  const body = { status: 'ERROR', text: 'Mail server down' }
  await server.call('intercept', { url: 'persistuserprofile', response: { body } })
  await expect(store.dispatch('UserStore/persistPersonalProfile', { name: 'New' })).rejects.toThrow()
  await store.dispatch('UserStore/changeUserPhoto', { blob: image })
  expect(await store.dispatch('UserStore/updateUserData', {})).toEqual({ isSaved: false })
  expect(shownErrors).toEqual(['exception'])
  const profile = UnifiedSettingService.getSetting('session', 'profile')
  expect(profile).toMatchObject({
    name: 'Ann',
    photo: { fileHash: oldHash },
    sync: { user: expect.any(String) },
  })
  expect(CookieUtils.getCookie('user')).toContain('"name":"Ann"')
  expect(get('getUser').name).toBe('Ann')
  expect((await fetch(get('getUserPhoto')(oldHash))).status).toBe(200)

  await server.call('stopIntercepting')
  expect(await store.dispatch('UserStore/updateUserData', {})).toBeUndefined()
  expect(get('getUserPhotoHash')).not.toBe(oldHash)
  expect((await fetch(get('getUserPhoto')(oldHash))).status).toBe(400)
})

test('saving a name keeps the photo from another device, and saving a photo keeps the name', async () => {
  await signInAnn()
  const changeOnOtherDevice = (account: object) => server.call('signIn', { id: 'ann', ...account })
  await changeOnOtherDevice({ photo: { fileHash: 'new' } })
  await store.dispatch('UserStore/fillTempUserData')
  store.commit('UserStore/setTempUserData', { ...get('getTempUserData'), name: 'Anna' })
  await store.dispatch('UserStore/updateUserData', {})
  expect(get('getUser')).toMatchObject({ name: 'Anna', photo: { fileHash: 'new' } })

  await changeOnOtherDevice({ name: 'Annie' })
  for (const fileHash of ['newer', 'newest']) {
    store.commit('UserStore/setTempUserPhoto', fileHash)
    await store.dispatch('UserStore/updateUserData', {})
    await store.dispatch('UserStore/getUserProfile')
    expect(get('getUser')).toMatchObject({ name: 'Annie', photo: { fileHash } })
    expect(get('getTempUserData').name).toBe('Annie')
  }
  await changeOnOtherDevice({ photo: { fileHash: 'last' } })
  await store.dispatch('UserStore/removeAvatar')
  const deleted = (await server.call('consumeRequests')).filter(({ url }) => url.includes('deleteAttachment'))
  // Only photos that were replaced or removed.
  expect(deleted.map(({ body }) => JSON.parse(body))).toEqual(
    ['new', 'newer', 'last'].map((fileHash) => ({ fileHash })),
  )
})

test('a name is kept if the user removes their photo while the name is being saved', async () => {
  await signInAnn()
  store.commit('UserStore/setUserPhoto', 'ann')
  await Promise.all([
    store.dispatch('UserStore/persistPersonalProfile', { name: 'Anna' }),
    store.dispatch('UserStore/removeAvatar'),
  ])
  await store.dispatch('UserStore/getUserProfile')
  expect(get('getUser')).toMatchObject({ name: 'Anna', photo: {} })
})

test('a name that the user enters while a photo is being saved is kept as an unsaved change', async () => {
  await signInAnn()
  await store.dispatch('UserStore/fillTempUserData')
  store.commit('UserStore/setTempUserPhoto', 'new')
  const saving = store.dispatch('UserStore/updateUserData', {})
  store.commit('UserStore/setTempUserData', { ...get('getTempUserData'), name: 'Anna' })
  await saving
  expect(get('getTempUserData')).toMatchObject({ name: 'Anna', photo: {} })
})

test.each([
  {
    path: 'user/profile',
    sendRequest: () =>
      Promise.all([
        store.dispatch('UserStore/getUserProfile'),
        // Loads the profile before it saves the name.
        store.dispatch('UserStore/persistPersonalProfile', { name: 'Anna' }),
      ]),
  },
  {
    path: 'persistuserprofile',
    sendRequest: () =>
      Promise.all([
        store.dispatch('UserStore/persistPersonalProfile', { name: 'Anna' }),
        store.dispatch('UserStore/removeAvatar'),
      ]),
  },
  { path: 'deleteAccount', sendRequest: () => store.dispatch('UserStore/deleteUserAccount', 'now') },
  {
    path: 'getUserSegmentationData',
    sendRequest: () => store.dispatch('UserStore/fetchUserSegmentationData'),
  },
])('a late response to the request $path does not affect a user who has signed in since', async (late) => {
  await signInAnn()
  store.commit('UserStore/setUserPhoto', 'ann')
  await server.call('intercept', { url: late.path, hold: true })
  const request = late.sendRequest()
  await expect.poll(async () => JSON.stringify(await server.call('consumeRequests'))).toContain(late.path)
  const ben = await server.call('signIn', { id: 'ben', name: 'Ben', photo: { fileHash: 'ben' } })
  await store.dispatch('UserStore/fillUserStore', ben)
  await server.call('stopIntercepting')
  await request
  expect(get('getUser')).toMatchObject({ id: 'ben', name: 'Ben', photo: { fileHash: 'ben' } })
  expect(get('getUserSegmentationData')).toEqual({})
  expect(get('isLoggingOut')).toBe(false)
  expect(JSON.stringify(localStorage) + document.cookie).not.toContain('ann@x.example')
})

test('answers about the user that the server sends as null count as missing', () => {
  store.commit('UserStore/setUserSegmentationData', { roles: null, ageRange: null, language: 'FA' } as never)
  expect(get('getUserSegmentationData')).toEqual({ language: 'FA' })
})

test.each([
  [502, 'can be loaded later, so no error appears', false, []],
  [501, 'are not requested again, so the error appears only once', true, ['exception']],
])(
  'if the server responds with status %s, the answers about the user %s',
  async (status, _title, isFinal, errors) => {
    await signInAnn()
    await server.call('intercept', { url: 'getUserSegmentationData', response: { status } })
    expect(await store.dispatch('UserStore/fetchUserSegmentationData')).toBe(isFinal)
    expect(shownErrors).toEqual(errors)
  },
)

test('a wrong current password is reported, and no password is stored', async () => {
  await signInAnn()
  const first = { currentPassword: '', newPassword: 'Secret01' }
  setCredentials.mockClear()
  expect(await store.dispatch('UserStore/updateUserData', first)).toBeUndefined()
  // The document server no longer accepts the old credentials, so the agent needs the new ones.
  expect(setCredentials).toHaveBeenCalledOnce()
  const second = { currentPassword: 'wrong', newPassword: 'Secret02' }
  expect(await store.dispatch('UserStore/updateUserData', second)).toEqual({ isValidPassword: false })
  // Some servers send the hash of the password with the user record.
  store.commit('UserStore/setUser', { ...get('getUser'), passwordHash: 'Secret03' } as never)
  expect(JSON.stringify(localStorage) + document.cookie).not.toContain('Secret0')
})

test('a refresh that the server refuses does not change the user', async () => {
  await signInAnn()
  store.commit('UserStore/setUser', { ...get('getUser'), hasPassword: true })
  await server.call('intercept', { url: 'user/profile', response: { body: { message: 'No session' } } })
  await store.dispatch('UserStore/actualizeUser')
  expect(get('getUser')).toMatchObject({ name: 'Ann', hasPassword: true })
})

test('signing out deletes all data of the user, but not the data of the device and its guest', async () => {
  await store.dispatch('UserStore/skipLogin')
  const guestId = get('getUserId')
  await signInAnn()
  const runId = get('getRunId')
  localStorage.setItem('_pouch_owner', 'o')
  await AppSettings.setSystemLanguage('fa')
  await UnifiedSettingService.setSetting('recentBookDumpData', 'recentItems', ['fox'])
  let storedWhenTabsReload = ''
  logout.mockImplementationOnce(async () => void (storedWhenTabsReload = JSON.stringify(localStorage)))
  // The guest session must not start before this has ended, because its data would be deleted, too.
  resetLibrary.mockImplementationOnce(() => PromiseUtils.wait(300))

  await store.dispatch('UserStore/logout')
  const remaining = JSON.stringify(localStorage) + document.cookie
  for (const trace of ['Ann', runId, 'fox']) expect(storedWhenTabsReload + remaining).not.toContain(trace)
  expect([get('isGuestUser'), get('getUserId'), get('isLoggingOut')]).toEqual([true, guestId, false])
  expect(localStorage.getItem('_pouch_owner')).toBe('o')
  expect(localStorage.getItem('AppSettings_AppSettings')).toContain('fa')
  expect(localStorage.getItem('session_session')).toContain(get('getRunId'))
  expect(logout).toHaveBeenCalledWith(false, { discard: false })
  expect(shownErrors).toEqual([])
})

test('a double click on "Sign out" does not end the guest session that follows', async () => {
  await signInAnn()
  const signOut = () => store.dispatch('UserStore/logout')
  await Promise.all([signOut(), signOut()])
  expect(logout).toHaveBeenCalledOnce()
  expect(get('isGuestUser')).toBe(true)
})

test('a user who signs in before the guest session after a sign-out has started can sign out again', async () => {
  await signInAnn()
  const response = PromiseUtils.createDeferred<undefined>()
  const skipLogin = vi.spyOn(UserService, 'skipLogin').mockReturnValueOnce(response.promise)
  const firstSignOut = store.dispatch('UserStore/logout')
  await expect.poll(() => skipLogin.mock.calls).toHaveLength(1)
  await signInAnn()
  void store.dispatch('UserStore/logout')
  await expect.poll(() => get('isLoggedIn')).toBe(false)
  response.resolve(undefined)
  await firstSignOut
})

test('a sign-out waits until the changes of the profile are saved', async () => {
  await signInAnn()
  const saving = store.dispatch('UserStore/persistPersonalProfile', { name: 'Anna' })
  await store.dispatch('UserStore/logout')
  await saving
  expect((await server.call('signIn', { id: 'ann' })).user.name).toBe('Anna')
})

test('signing in while another user is signed in ends their session and deletes their data', async () => {
  await signInAnn()
  const runId = get('getRunId')
  await UnifiedSettingService.setSetting('ReaderSettings', 'highlightMode', 'Underline')
  store.commit('UserStore/setTempUserData', { name: 'Anna' })
  const saveDrafts = vi.spyOn(drafts, 'saveForUser')
  const body = { ...(await server.call('signIn', { id: 'ben', name: 'Ben' })), isRegistered: true }
  await server.call('intercept', { url: 'session/email', response: { body } })
  const loginInfo = { userName: 'ben@x.example', password: 'p' }
  expect(await store.dispatch('UserStore/loginByEmail', { loginInfo })).toBe('loggedIn')
  expect([get('getUserId'), get('getRunId')]).toEqual(['ben', body.runId])
  expect(get('getTempUserData')).toEqual({})
  expect(saveDrafts).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ id: 'ann' }))
  const remaining = JSON.stringify(localStorage) + document.cookie
  for (const trace of ['Ann', runId, 'Underline']) expect(remaining).not.toContain(trace)
  expect(logout).toHaveBeenCalledOnce()
  const response = await fetch(RestClient.getUrlString('Session', 'checkSession').replace(body.runId, runId))
  expect(await response.json()).toEqual({ valid: false })

  // The same user can sign in again without losing the data on the device.
  await store.dispatch('UserStore/loginByEmail', { loginInfo })
  expect(logout).toHaveBeenCalledOnce()
})

test('the last changes are saved before the documents of another user are opened, and before a sign-out', async () => {
  const steps: string[] = []
  const notes = createSavedSet({
    load: async () => '',
    merge: (_stored, unsaved) => unsaved,
    async save() {
      await PromiseUtils.wait(50)
      steps.push('saved')
    },
  })
  void notes.saveWithin('b1', 'by a guest', 60_000)
  setCredentials.mockImplementationOnce(async () => void steps.push('documents taken over'))
  await signInWithPassword('ben')
  expect(steps).toEqual(['saved', 'documents taken over'])

  for (const leave of [() => signInWithPassword('ann'), () => store.dispatch('UserStore/logout')]) {
    steps.length = 0
    void notes.saveWithin('b1', 'by a user', 60_000)
    logout.mockImplementationOnce(async () => void steps.push('documents closed'))
    await leave()
    expect(steps).toEqual(['saved', 'documents closed'])
  }
})

test('a guest keeps their id, and with it their notes, until they have registered', async () => {
  await store.dispatch('UserStore/skipLogin')
  const guestId = get('getUserId')
  const getStoredGuestId = () => UnifiedSettingService.getSetting('guest_session', 'guest_userId')
  const register = (password: string) => {
    const registrationInfo = { email: 'ann@x.example', name: 'Ann', password, confirm: true } as const
    return store.dispatch('UserStore/register', { registrationInfo })
  }
  await expect(register('short')).rejects.toHaveProperty('data')
  expect(getStoredGuestId()).toBe(guestId)
  await register('LongEnough')
  // The account has taken over the id, so the next guest gets another one.
  expect(getStoredGuestId()).toBeNull()
})

test('the account of a provider takes over the guest of this device, and the next guest gets another id', async () => {
  await store.dispatch('UserStore/skipLogin')
  const guestId = get('getUserId')
  const request = vi.spyOn(RestClient, 'restRequest').mockResolvedValueOnce(createResponseForTest({}))
  const loginInfo = { state: 'google', access_token: 't' }
  await expect(store.dispatch('UserStore/performOauthLogin', { loginInfo })).rejects.toThrow()
  expect(JSON.stringify(request.mock.lastCall)).toContain(guestId)
  request.mockRestore()

  // The server has turned the guest into the user of a new account.
  const body = { ...(await server.call('signIn', { id: guestId, name: 'Ann' })), isRegistered: true }
  await server.call('intercept', { url: 'session/oauth', response: { body } })
  await store.dispatch('UserStore/performOauthLogin', { loginInfo })
  expect(get('getUserId')).toBe(guestId)
  expect(UnifiedSettingService.getSetting('guest_session', 'guest_userId')).toBeNull()
})

test('a sign-in with a provider can be finished although the user signs out in another tab', async () => {
  await signInAnn()
  const [, signInCode = ''] = providerReturnUrl.addCode('https://books.example/').split('signInCode=')
  await store.dispatch('UserStore/logout')
  expect(providerReturnUrl.findLoginInfo({ state: 'google', signInCode })).toEqual({ state: 'google' })
})

test('signing out fails if the server refuses it; offline, the session on the server ends later', async () => {
  await signInAnn()
  const runId = get('getRunId')
  await server.call('intercept', { url: 'rest/session', times: 1, response: { status: 400, body: {} } })
  await expect(store.dispatch('UserStore/logout')).rejects.toThrow()
  expect([get('isLoggedIn'), get('isLoggingOut')]).toEqual([true, false])
  expect(localStorage.getItem('session_session')).toContain(runId)
  OnlineStatusMonitor.setOffline()
  isOnline.value = false
  await UnifiedSettingService.setSetting('ReaderSettings', 'highlightMode', 'Underline')
  await store.dispatch('UserStore/logout')
  expect([get('isGuestUser'), get('isLocalFakeSession'), get('isLoggingOut')]).toEqual([true, true, false])
  const remaining = JSON.stringify([localStorage, get('getUser')]) + document.cookie
  for (const trace of ['Ann', runId, 'Underline']) expect(remaining).not.toContain(trace)
  expect(shownErrors).toEqual([])

  endedSessions.endWhenOnline()
  // The first attempt, which is still made offline, has to fail before the second one.
  await PromiseUtils.wait(0)
  OnlineStatusMonitor.setOnline()
  const url = `${RestClient.getUrlString('Session', 'checkSession')}?RunId=${runId}`
  await expect.poll(async () => (await fetch(url)).json()).toEqual({ valid: false })
  await expect.poll(() => localStorage.getItem(endedSessions.KEY)).toBeNull()
})

test('deleting the account also deletes documents that were not sent yet', async () => {
  await signInAnn()
  await store.dispatch('UserStore/deleteUserAccount', 'now')
  await expect.poll(() => logout.mock.calls).toContainEqual([false, { discard: true }])
  await expect.poll(() => get('isGuestUser')).toBe(true)
})

test('a user whose account was declined does not replace the current user', async () => {
  await signInAnn()
  store.commit('UserStore/setUser', { id: 'eve', active: 'Declined', name: 'Eve' })
  expect(get('getUserId')).toBe('ann')
  expect(UnifiedSettingService.getSetting('session', 'profile')).toMatchObject({ name: 'Eve', userId: 'ann' })
})

test('a sign-in provider sends the user back to the paragraph that they were reading, or to `returnUrl`', async () => {
  await store.dispatch('UserStore/loginOauth', { provider: 'myspace' })
  expect(goToUrl).not.toHaveBeenCalled()
  await store.dispatch('UserStore/loginOauth', { provider: 'google' })
  const [url = ''] = vi.mocked(goToUrl).mock.lastCall ?? []
  expect(url).toMatch(
    /\/server\/rest\/oauth\?provider=google&returnURI=http[^&?]+paraId%3Dpara_1%26signInCode%3D[\w-]{30}$/,
  )

  returnUrl = 'http://reader.example/#/fox/'
  await store.dispatch('UserStore/loginOauth', { provider: 'google' })
  returnUrl = undefined
  const expectedUrl = encodeURIComponent('http://reader.example/#/fox/?signInCode=')
  expect(vi.mocked(goToUrl).mock.lastCall?.[0]).toContain(`returnURI=${expectedUrl}`)
})

test.each([
  [
    'sending a contact message',
    () =>
      store.dispatch('UserStore/sendContactUsMessage', {
        name: 'Ann',
        email: 'ann@x.example',
        message: 'Hi',
      }),
  ],
  ['canceling the deletion of the account', () => store.dispatch('UserStore/cancelDeleteAccount')],
])('%s rejects if the server refuses it', async (_request, sendRequest) => {
  vi.spyOn(RestClient, 'restRequest').mockResolvedValueOnce(createResponseForTest({ message: 'No' }))
  await expect(sendRequest()).rejects.toThrow('refused')
})
