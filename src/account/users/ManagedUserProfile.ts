import { ApprovalStatuses } from '@/core/constants/account/ApprovalStatuses'
import type { UserRecord } from '@/session/UserProfile'

/** A user as the server lists him for administrators. */
export interface ListedUser extends UserRecord {
  activeSessionsAmount?: number
}

/** What administrators see and change of a user; without an id he is still to be created. */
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
