import { isNull, omitBy } from 'es-toolkit'
import { AssetsManager } from '@/assets/AssetsManager'
import { ApprovalStatuses } from '@/core/constants/account/ApprovalStatuses'
import type { AppStore, ReadStore } from '@/core/store'
import { MessageBufferService } from '@/data/MessageBufferService'
import { RestClient } from '@/data/RestClient'
import { accountActions } from '@/session/accountActions'
import { endedSessions } from '@/session/endedSessions'
import { localFakeSession } from '@/session/localFakeSession'
import { profileActions } from '@/session/profileActions'
import { refreshActions } from '@/session/refreshActions'
import { rememberSession } from '@/session/renewSession'
import { sessionListeners } from '@/session/sessionListeners'
import { signInActions } from '@/session/signInActions'
import { signOutActions } from '@/session/signOutActions'
import { providerReturnUrl } from '@/session/signIn/providerReturnUrl'
import { storedSession } from '@/session/storedSession'
import { isApprovedOrGuest, UserProfile, type UserRecord } from '@/session/UserProfile'
import { UserService } from '@/session/UserService'
import type { EditedUser, UserSegmentationData, UserState } from '@/session/UserState'
import { omitPasswords } from '@/session/omitPasswords'

/**
 * The current session and its user, who can be a guest. The sign-in forms are in `LoginStore`, the answers of new users
 * about themselves in `UserSegmentationDataStore` until they are saved.
 */
export const UserStore = {
  state: (): UserState => ({
    user: {},
    sessionId: '',
    runId: '',
    tempUserData: {},
    intervalId: null,
    appleSignInState: '',
    isSuggestedBannerVisible: true,
    userSegmentationData: {},
    isUserSegmentationFormValid: false,
    loggingOut: false,
  }),
  getters: {
    getUser: (state: UserState): UserRecord => state.user,
    getSessionId: (state: UserState): string => state.sessionId,
    getRunId: (state: UserState): string => state.runId,
    getUserId: (state: UserState): string => state.user.id ?? '',
    /** The user's id for shared links. Empty for guests, because anyone who has a guest's id can open their session. */
    getPublicUserId: (state: UserState, store: ReadStore): string =>
      store.getters['UserStore/isGuestUser'] ? '' : (state.user.id ?? ''),
    getUserEmail: (state: UserState): string => state.user.email ?? '',
    getAppleSignInState: (state: UserState): string => state.appleSignInState,
    /** Whether there is a session, even that of a guest. */
    isAuthenticated: (state: UserState): boolean => state.sessionId !== '',
    isLocalFakeSession: (state: UserState): boolean => state.sessionId === localFakeSession.sessionId,
    isGuestUser: (state: UserState): boolean =>
      state.sessionId !== '' && state.user.active === ApprovalStatuses.UNKNOWN,
    /** Whether a registered user is signed in. */
    isLoggedIn: (state: UserState, store: ReadStore): boolean =>
      state.sessionId !== '' && !store.getters['UserStore/isGuestUser'],
    /** A function that returns the URL of any user's photo, by its file hash. */
    getUserPhoto: (): typeof UserService.getUserPhoto => UserService.getUserPhoto,
    isUserStudent: (state: UserState): boolean => state.user.studentRole ?? false,
    isUserEditor: (state: UserState): boolean => state.user.editorRole ?? false,
    isUserAdmin: (state: UserState): boolean => state.user.adminRole ?? false,
    isUserEmpty: (state: UserState): boolean => !Object.keys(state.user).length,
    getTempUserData: (state: UserState): EditedUser => state.tempUserData,
    getUserPhotoHash: (state: UserState): string | undefined => state.user.photo?.fileHash,
    isSuggestedBannerVisible: (state: UserState): boolean => state.isSuggestedBannerVisible,
    getUserSegmentationData: (state: UserState): UserSegmentationData => state.userSegmentationData,
    isUserSegmentationFormValid: (state: UserState): boolean => state.isUserSegmentationFormValid,
    isLoggingOut: (state: UserState): boolean => state.loggingOut,
  },
  mutations: {
    /**
     * Stores the profile on the device. Fields that are missing in `user` keep their stored value. The user only
     * becomes the current one if they are a guest or an approved user.
     */
    setUser(state: UserState, user: UserRecord): void {
      storedSession.setProfile(omitPasswords({ ...storedSession.getProfile(), ...user }))
      if (!isApprovedOrGuest(user)) return
      state.user = UserProfile.create(user)
      const id = state.user.id || storedSession.getGuestId()
      if (id) sessionListeners.onUserSet(id)
    },
    setSession(state: UserState, sessionId = ''): void {
      state.sessionId = sessionId
    },
    setRunId(state: UserState, runId = ''): void {
      state.runId = runId
      RestClient.setRunId(runId)
      MessageBufferService.setRunId(runId)
      AssetsManager.setRunId(runId)
      rememberSession(runId, state.user.id)
    },
    setAppleSignInState(state: UserState, text: string): void {
      state.appleSignInState = text
    },
    setIntervalId(state: UserState, intervalId: UserState['intervalId']): void {
      state.intervalId = intervalId
    },
    setTempUserData(state: UserState, data: EditedUser): void {
      state.tempUserData = data
    },
    setTempUserPhoto(state: UserState, fileHash: string): void {
      state.tempUserData = { ...state.tempUserData, photo: { fileHash } }
    },
    setUserPhoto(state: UserState, fileHash: string): void {
      state.user = { ...state.user, photo: { fileHash } }
    },
    setAssessmentBannerVisibility(state: UserState, isVisible: boolean): void {
      storedSession.setAssessmentBannerVisible(isVisible)
      state.isSuggestedBannerVisible = isVisible
    },
    /** Some servers send null for an answer that the user has not given. */
    setUserSegmentationData(state: UserState, data?: UserSegmentationData | null): void {
      state.userSegmentationData = omitBy(data ?? {}, isNull)
    },
    setUserSegmentationFormValid(state: UserState, isValid: boolean): void {
      state.isUserSegmentationFormValid = isValid
    },
    setLoggingOut(state: UserState, loggingOut: boolean): void {
      state.loggingOut = loggingOut
    },
  },
  actions: {
    ...signInActions,
    ...signOutActions,
    ...refreshActions,
    ...profileActions,
    ...accountActions,
  },

  /**
   * Keys that belong to the device and its guest, or to a sign-in that continues in another tab. Without the last two,
   * the guest's documents would be deleted. PouchDB itself stores `_pouch_check_localstorage`.
   */
  keysToStay: [
    'AppSettings_AppSettings',
    'CLIENT_NODE_ID',
    endedSessions.KEY,
    providerReturnUrl.KEY,
    'guest_session_guest_session',
    '_pouch_check_localstorage',
    '_pouch_owner',
    '_pouch_db_prefix',
  ],

  onSignOut(store: AppStore): void {
    store.commit('UserStore/setTempUserData', {})
    store.commit('UserStore/setUserSegmentationData', {})
    store.commit('UserStore/setUserSegmentationFormValid', false)
  },
}

declare module '@/core/store' {
  interface StoreModules {
    UserStore: typeof UserStore
  }
}
