import type { StoredDocument } from '@/core/StoredDocument'
import type { SyncCredentials } from '@/data/agent/agentConfigBuilder'

/**
 * The fields of the user record that the agent uses. Some can have one of two names, such as `registeredAt` and
 * `created`.
 */
export interface AgentUser {
  id?: string
  userId?: string
  name?: string
  registeredAt?: number
  created?: number
  emailConfirmationStatus?: string
  passwordHash?: string
  hasPassword?: boolean
  email?: string | string[]
  photo?: string | { fileHash?: string }
  photoLink?: string
  externaluserid?: string | string[]
  external?: string | string[]
  roles?: string[]
  adminRole?: boolean
  editorRole?: boolean
  studentRole?: boolean
  /** The approval status. It is "Unknown" for guests. */
  active?: string
  sync?: Partial<SyncCredentials>
}

/** A copy of the user record on the device. At present, only `saveLoginInfo` reads it. */
export interface LoginInfo extends StoredDocument {
  id?: string
  userId?: string
  name?: string
  created?: number
  emailConfirmationStatus?: string
  hasPassword?: boolean
  email?: string[]
  photo?: { fileHash: string }
  photoLink?: string
  external?: string | string[]
  roles?: string[]
  status?: string
  updated: number
}

function getRoles({ roles, adminRole, editorRole, studentRole }: AgentUser): string[] {
  if (roles) return roles
  const roleNames: string[] = []
  if (adminRole) roleNames.push('admin')
  if (editorRole) roleNames.push('editor')
  if (studentRole) roleNames.push('student')
  return roleNames.length ? roleNames : ['user']
}

/**
 * Creates the "login-info" document. If the user record lacks a field, the stored value is kept, except for the name,
 * the email addresses and the roles.
 */
export function createLoginInfo(user: AgentUser, stored: Partial<LoginInfo>): LoginInfo {
  const id = user.id ?? user.userId ?? stored.id
  const fileHash = typeof user.photo === 'string' ? user.photo : user.photo?.fileHash
  return {
    _id: 'login-info',
    ...(stored._rev && { _rev: stored._rev }),
    id,
    userId: id,
    type: 'info',
    name: user.name,
    created: user.registeredAt ?? user.created ?? stored.created,
    emailConfirmationStatus: user.emailConfirmationStatus ?? stored.emailConfirmationStatus,
    hasPassword: Boolean(user.passwordHash) || (user.hasPassword ?? stored.hasPassword),
    email: user.email === undefined ? undefined : [user.email].flat(),
    photo: { fileHash: fileHash || stored.photo?.fileHash || '' },
    photoLink: user.photoLink ?? stored.photoLink,
    external: user.externaluserid ?? user.external ?? stored.external,
    roles: getRoles(user),
    status: user.active ?? stored.status,
    updated: Date.now(),
  }
}
