import type { ReportPeriod } from '@/core/constants/account/ReportPeriods'
import { ReportPeriods } from '@/core/constants/account/ReportPeriods'

/** Who gets reports on the user's reading. */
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

const create = (userId: string, updateRequest: SubscriptionChanges): SubscriptionRequest => ({
  userId,
  updateRequest,
})
const changeRecipients = (userId: string, ...changes: RecipientChange[]): SubscriptionRequest =>
  create(userId, { teacherEmailsUpdatesActions: changes })
const add = ({ email, reportType }: ReportRecipient): RecipientChange => ({
  email,
  action: 'add',
  reportType,
})

/** What changes the mails of a user; a request names only what it changes. */
export const SubscriptionRequestFactory = {
  createAddEmailRequest: (emails: string[], userId: string): SubscriptionRequest =>
    changeRecipients(userId, ...emails.map((email) => add({ email, reportType: ReportPeriods.WEEKLY }))),
  createDeleteEmailRequest: (emails: string[], userId: string): SubscriptionRequest =>
    changeRecipients(userId, ...emails.map((email) => ({ email, action: 'delete' }) as const)),
  createTeacherReportTypeRequest: (
    email: string,
    reportType: ReportPeriod,
    userId: string,
  ): SubscriptionRequest => changeRecipients(userId, { email, action: 'update', reportType }),
  createSelfNotifyRequest: (selfNotify: boolean, userId: string): SubscriptionRequest =>
    create(userId, { selfNotify }),
  createNewsNotifyRequest: (newsNotify: boolean, userId: string): SubscriptionRequest =>
    create(userId, { newsNotify }),
  createSelfNotifyReportTypeRequest: (period: ReportPeriod, userId: string): SubscriptionRequest =>
    create(userId, { selfNotifyReportType: period }),
  createNewsNotifyReportTypeRequest: (period: ReportPeriod, userId: string): SubscriptionRequest =>
    create(userId, { newsNotifyReportType: period }),
  /** Everything that was chosen, for an account that knows none of it. */
  createUserSubscribeRequest: (
    recipients: ReportRecipient[],
    changes: Omit<SubscriptionChanges, 'teacherEmailsUpdatesActions'>,
    userId: string,
  ): SubscriptionRequest => create(userId, { teacherEmailsUpdatesActions: recipients.map(add), ...changes }),
}
