import { ApprovalStatuses } from '@/core/constants/account/ApprovalStatuses'
import type { UserRecord } from '@/session/UserProfile'

/** A user in the list that administrators receive from the server. */
export interface ListedUser extends UserRecord {
  activeSessionsAmount?: number
}

/** The part of a user's profile that administrators see and edit. A new user has no id yet. */
export interface ManagedUserProfile extends Pick<
  UserRecord,
  | 'id'
  | 'email'
  | 'name'
  | 'editorRole'
  | 'adminRole'
  | 'studentRole'
  | 'courseTeacherRole'
  | 'deleteAfter'
  | 'active'
> {
  photo: { fileHash?: string }
  activeSessionsAmount?: number
}

export const createProfile = (user: ListedUser): ManagedUserProfile => ({
  id: user.id || user.userId,
  email: user.email,
  name: user.name,
  editorRole: user.editorRole,
  adminRole: user.adminRole,
  studentRole: user.studentRole,
  courseTeacherRole: user.courseTeacherRole,
  deleteAfter: user.deleteAfter,
  active: user.active,
  photo: user.photo ?? {},
  activeSessionsAmount: user.activeSessionsAmount ?? 0,
})

export const createNewProfile = (): ManagedUserProfile => ({
  name: '',
  email: '',
  photo: { fileHash: '' },
  studentRole: false,
  editorRole: false,
  adminRole: false,
  courseTeacherRole: false,
  active: ApprovalStatuses.APPROVED,
})
