import { type Controller, createRefusal, requireSession } from '../rest/Controller'
import { asRecord, asText } from '../rest/fields'
import { parsers } from '../rest/parsers'
import type { Account, EmailSubscription, SampleState } from '../state/SampleState'

type Recipients = EmailSubscription['recipients']

const MAX_RECIPIENTS = 5

const noAccess = createRefusal('These email settings belong to another user.')

/** Returns how often the emails are sent, such as "weekly". In requests, this is called the report type. */
const parsePeriod = (value: unknown, previous = 'weekly'): string => parsers.shortText(value) || previous

const getSubscription = ({ subscriptions }: SampleState, userId: string): EmailSubscription =>
  subscriptions.find((subscription) => subscription.userId === userId) ?? { userId, recipients: [] }

/** Users can change their own settings, and administrators those of everyone. */
const canAccessSubscription = ({ id, adminRole }: Account, { userId }: Record<string, unknown>): boolean =>
  userId === id || (adminRole && asText(userId) !== '')

/**
 * Returns the recipients after a change. The action "add" adds a recipient, "delete" removes one, and every other
 * action changes only the period of an existing recipient. So does "add" if the email address is already in the list.
 */
function applyRecipientChange(recipients: Recipients, change: Record<string, unknown>): Recipients {
  const email = parsers.shortText(change.email) ?? ''
  const existing = recipients.find((recipient) => recipient.email.toLowerCase() === email.toLowerCase())
  if (change.action === 'delete') return recipients.filter((recipient) => recipient !== existing)
  const changed = { email, reportType: parsePeriod(change.reportType, existing?.reportType) }
  if (existing) return recipients.map((recipient) => (recipient === existing ? changed : recipient))
  return change.action === 'add' ? [...recipients, changed] : recipients
}

/**
 * Returns the new period of emails that the user can switch on and off, or undefined if they are off. `isEnabled` is
 * undefined if the request changes only the period.
 */
function getNewPeriod(previous: string | undefined, isEnabled: unknown, period: unknown): string | undefined {
  if (isEnabled === false) return undefined
  return isEnabled || previous ? parsePeriod(period, previous) : undefined
}

/**
 * Who gets emails about a user's reading, and which emails the user gets. In requests, the other people who get emails
 * are called teachers.
 */
export const Subscribe: Controller = {
  path: 'rest/subscribe',
  actions: {
    'GET userSubscribe': requireSession(({ user, data }, { state }) => {
      if (!canAccessSubscription(user, data)) return noAccess
      const { recipients, own, news } = getSubscription(state, asText(data.userId))
      return {
        teacherSubscribe: recipients,
        selfSubscribe: own ? [{ reportType: own }] : [],
        newsSubscribe: news ? [{ reportType: news }] : [],
      }
    }),
    'PUT userSubscribe': requireSession(({ user, data }, { state }) => {
      if (!canAccessSubscription(user, data)) return noAccess
      const previous = getSubscription(state, asText(data.userId))
      const request = asRecord(data.updateRequest)
      const changes = request.teacherEmailsUpdatesActions
      const recipients = (Array.isArray(changes) ? changes : [])
        .map(asRecord)
        .reduce(applyRecipientChange, previous.recipients)
      if (recipients.some(({ email }) => !/^[^\s@]+@[^\s@]+\.[^\s@.]+$/.test(email))) {
        return createRefusal('This is not a valid email address.')
      }
      if (recipients.length > MAX_RECIPIENTS) {
        return createRefusal(`You can send reports to up to ${MAX_RECIPIENTS} people.`)
      }
      state.subscriptions = state.subscriptions.filter((subscription) => subscription !== previous)
      state.subscriptions.push({
        userId: previous.userId,
        recipients,
        own: getNewPeriod(previous.own, request.selfNotify, request.selfNotifyReportType),
        news: getNewPeriod(previous.news, request.newsNotify, request.newsNotifyReportType),
      })
      return {}
    }),
    'GET unsubscribePageUrl': requireSession(({ user, data, origin }) =>
      data.userId === user.id ? { url: `${origin}/server/outside/mails/` } : noAccess,
    ),
  },
}
