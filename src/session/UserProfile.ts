import { ApprovalStatuses } from '@/core/constants/account/ApprovalStatuses'
import type { SyncCredentials } from '@/data/agent/agentConfigBuilder'

/** A registered user, or a guest. */
export interface UserProfile {
  email: string
  registeredAt: number
  modifiedAt: number
  externaluserid: string[]
  emailConfirmationStatus?: string
  name: string
  editorRole: boolean
  adminRole: boolean
  studentRole: boolean
  courseTeacherRole: boolean
  /** When the account will be gone; 0 when nobody asked for that. */
  deleteAfter: number
  /** One of `ApprovalStatuses`; "Unknown" is a guest. */
  active: string
  type: string
  sync: SyncCredentials | null
  photo: { fileHash?: string }
  id: string
  userId: string
  hasPassword: boolean
}

/** As servers send and storages keep it: nothing is sure to be there. */
export type UserRecord = Partial<UserProfile>

/** Not whoever is declined, or still waits to be approved. */
export const isApprovedOrGuest = ({ active }: UserRecord): boolean =>
  active === ApprovalStatuses.APPROVED || active === ApprovalStatuses.UNKNOWN

export const UserProfile = {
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
