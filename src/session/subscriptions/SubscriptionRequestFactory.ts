import type { ReportPeriod } from '@/core/constants/account/ReportPeriods'
import { ReportPeriods } from '@/core/constants/account/ReportPeriods'

/**
 * A person who receives emails about the user's reading, and how often. In the names below, a recipient is also called
 * "teacher" or "email".
 */
export interface ReportRecipient {
  email: string
  reportType: ReportPeriod
}

interface RecipientChange {
  email: string
  action: 'add' | 'delete' | 'update'
  reportType?: ReportPeriod
}

interface SubscriptionChanges {
  teacherEmailsUpdatesActions?: RecipientChange[]
  selfNotify?: boolean
  selfNotifyReportType?: ReportPeriod
  newsNotify?: boolean
  newsNotifyReportType?: ReportPeriod
}

export interface SubscriptionRequest {
  userId: string
  updateRequest: SubscriptionChanges
}

const createRequest = (userId: string, updateRequest: SubscriptionChanges): SubscriptionRequest => ({
  userId,
  updateRequest,
})
const createRecipientRequest = (userId: string, ...changes: RecipientChange[]): SubscriptionRequest =>
  createRequest(userId, { teacherEmailsUpdatesActions: changes })
const toAddition = ({ email, reportType }: ReportRecipient): RecipientChange => ({
  email,
  action: 'add',
  reportType,
})

/** Creates requests that change the emails about a user. Only the preferences in a request are changed. */
export const SubscriptionRequestFactory = {
  createAddEmailRequest: (emails: string[], userId: string): SubscriptionRequest =>
    createRecipientRequest(
      userId,
      ...emails.map((email) => toAddition({ email, reportType: ReportPeriods.WEEKLY })),
    ),
  createDeleteEmailRequest: (emails: string[], userId: string): SubscriptionRequest =>
    createRecipientRequest(userId, ...emails.map((email) => ({ email, action: 'delete' }) as const)),
  createTeacherReportTypeRequest: (
    email: string,
    reportType: ReportPeriod,
    userId: string,
  ): SubscriptionRequest => createRecipientRequest(userId, { email, action: 'update', reportType }),
  createSelfNotifyRequest: (selfNotify: boolean, userId: string): SubscriptionRequest =>
    createRequest(userId, { selfNotify }),
  createNewsNotifyRequest: (newsNotify: boolean, userId: string): SubscriptionRequest =>
    createRequest(userId, { newsNotify }),
  createSelfNotifyReportTypeRequest: (period: ReportPeriod, userId: string): SubscriptionRequest =>
    createRequest(userId, { selfNotifyReportType: period }),
  createNewsNotifyReportTypeRequest: (period: ReportPeriod, userId: string): SubscriptionRequest =>
    createRequest(userId, { newsNotifyReportType: period }),
  /** All preferences that a guest has chosen, to save them for the account after the sign-in. */
  createUserSubscribeRequest: (
    recipients: ReportRecipient[],
    changes: Omit<SubscriptionChanges, 'teacherEmailsUpdatesActions'>,
    userId: string,
  ): SubscriptionRequest =>
    createRequest(userId, { teacherEmailsUpdatesActions: recipients.map(toAddition), ...changes }),
}
