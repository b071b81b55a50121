/** How saving a user changes their password. */
export const PasswordPersistingModeEnum = {
  PASSWORD_SET_NEW: 'SetNew',
  PASSWORD_WITHOUT_CHANGES: 'WithoutChanges',
  PASSWORD_GENERATE_AUTOMATICALLY: 'GenerateAutomatically',
} as const

export type PasswordPersistingMode =
  (typeof PasswordPersistingModeEnum)[keyof typeof PasswordPersistingModeEnum]
