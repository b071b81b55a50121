import type { ActionStore } from '@/core/store'
import type { UserRecord } from '@/session/UserProfile'

/** Changes on the account page that are not saved yet. */
export interface EditedUser {
  name?: string
  currentPassword?: string
  newPassword?: string
  photo?: { fileHash?: string }
}

/** What users have said about themselves. The account page calls this "Demographic data". */
export interface UserSegmentationData {
  roles?: string[]
  /** The lowest and the highest age, in years. */
  ageRange?: number[]
  language?: string
}

export interface UserState {
  /** A registered user or a guest. After a sign-out, this is still the last user until the next one is set. */
  user: UserRecord
  /** Identifies the session when it is ended. "" while there is no session. */
  sessionId: string
  /** The secret key of the session, which is sent with each request. "" while the server has no session. */
  runId: string
  tempUserData: EditedUser
  /** The timer of the next refresh of the user. */
  intervalId: ReturnType<typeof setTimeout> | null
  /** The random text that was sent to Apple. Only a response that contains it may sign in. */
  appleSignInState: string
  /** False if the user has hidden the banner that suggests the assessment. */
  isSuggestedBannerVisible: boolean
  /** As saved on the server. `UserSegmentationDataStore` contains what the user is entering. */
  userSegmentationData: UserSegmentationData
  isUserSegmentationFormValid: boolean
  loggingOut: boolean
}

export type UserActionStore = ActionStore<UserState>
