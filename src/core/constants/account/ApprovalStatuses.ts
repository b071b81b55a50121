export const ApprovalStatuses = {
  APPROVED: 'Approved',
  UNKNOWN: 'Unknown',
  DECLINED: 'Declined',
} as const

export type ApprovalStatus = (typeof ApprovalStatuses)[keyof typeof ApprovalStatuses]
