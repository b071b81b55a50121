import { ApprovalStatuses } from '@/core/constants/account/ApprovalStatuses'
import type { SyncCredentials } from '@/data/agent/agentConfigBuilder'

/** A registered user, or a guest. */
export interface UserProfile {
  email: string
  registeredAt: number
  modifiedAt: number
  /** The user's ids in other systems. */
  externaluserid: string[]
  emailConfirmationStatus?: string
  name: string
  editorRole: boolean
  adminRole: boolean
  studentRole: boolean
  courseTeacherRole: boolean
  /** The time at which the account will be deleted, in ms since 1970. 0 if no deletion was requested. */
  deleteAfter: number
  /** One of `ApprovalStatuses`. Guests have the status "Unknown". */
  active: string
  type: string
  sync: SyncCredentials | null
  photo: { fileHash?: string }
  id: string
  /** The same as `id`. Lists of users can contain only one of the two. */
  userId: string
  /** False if the user has only signed in with a provider such as Google. */
  hasPassword: boolean
}

/** A user as sent by the server or read from storage, where any field can be missing. */
export type UserRecord = Partial<UserProfile>

/** False if the account was declined or still waits for approval. */
export const isApprovedOrGuest = ({ active }: UserRecord): boolean =>
  active === ApprovalStatuses.APPROVED || active === ApprovalStatuses.UNKNOWN

export const UserProfile = {
  /** Copies the known fields of a record, and fills in those that are missing. */
  create: (record: UserRecord): UserProfile => ({
    email: record.email || '',
    registeredAt: record.registeredAt || 0,
    modifiedAt: record.modifiedAt || 0,
    externaluserid: record.externaluserid || [],
    emailConfirmationStatus: record.emailConfirmationStatus,
    name: record.name || '',
    editorRole: record.editorRole || false,
    adminRole: record.adminRole || false,
    studentRole: record.studentRole || false,
    courseTeacherRole: record.courseTeacherRole || false,
    deleteAfter: record.deleteAfter || 0,
    active: record.active || '',
    type: record.type || '',
    sync: record.sync || null,
    photo: record.photo || {},
    id: record.id || '',
    userId: record.userId || '',
    hasPassword: record.hasPassword || false,
  }),
}
