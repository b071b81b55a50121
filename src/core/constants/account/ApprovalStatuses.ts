/** The values of `active` in a user record. */
export const ApprovalStatuses = {
  /** A registered user. */
  APPROVED: 'Approved',
  /** A guest. */
  UNKNOWN: 'Unknown',
  /** A registered user whose account an administrator has switched off. */
  DECLINED: 'Declined',
} as const
