import type { ActionStore } from '@/core/store'
import type { UserRecord } from '@/session/UserProfile'

/** What the account page edits before it is saved. */
export interface EditedUser {
  name?: string
  currentPassword?: string
  newPassword?: string
  photo?: { fileHash?: string }
}

export interface UserSegmentationData {
  roles?: string[]
  /** From and to, in years. */
  ageRange?: number[]
  language?: string
}

export interface UserState {
  /** A guest has one too; stays after a log-out until the next user is there. */
  user: UserRecord
  sessionId: string
  runId: string
  tempUserData: EditedUser
  /** The pending refresh of the user. */
  intervalId: ReturnType<typeof setTimeout> | null
  appleSignInState: string
  isSuggestedBannerVisible: boolean
  userSegmentationData: UserSegmentationData
  isUserSegmentationFormValid: boolean
  loggingOut: boolean
}

export type UserActionStore = ActionStore<UserState>
