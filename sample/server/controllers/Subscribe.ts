import { type Controller, createRefusal, requireSession } from '../rest/Controller'
import { asRecord, asText } from '../rest/fields'
import { parsers } from '../rest/parsers'
import type { Account, EmailSubscription, SampleState } from '../state/SampleState'

const LONGEST_LIST = 5

const periodOf = (value: unknown, previous = 'weekly'): string => parsers.shortText(value) || previous

const findSubscription = ({ subscriptions }: SampleState, userId: string): EmailSubscription =>
  subscriptions.find((subscription) => subscription.userId === userId) ?? { userId, recipients: [] }

const isAllowed = ({ id, adminRole }: Account, { userId }: Record<string, unknown>): boolean =>
  userId === id || (adminRole && asText(userId) !== '')

type Recipients = EmailSubscription['recipients']

/** An "add" of a known address sets its period. */
function changeRecipients(recipients: Recipients, change: Record<string, unknown>): Recipients {
  const email = parsers.shortText(change.email) ?? ''
  const known = recipients.find((recipient) => recipient.email.toLowerCase() === email.toLowerCase())
  if (change.action === 'delete') return recipients.filter((recipient) => recipient !== known)
  const changed = { email, reportType: periodOf(change.reportType, known?.reportType) }
  if (known) return recipients.map((recipient) => (recipient === known ? changed : recipient))
  return change.action === 'add' ? [...recipients, changed] : recipients
}

/** The period of mails that can be switched on and off; nothing while they are off. */
function changePeriod(previous: string | undefined, isWanted: unknown, period: unknown): string | undefined {
  if (isWanted === false) return undefined
  return isWanted || previous ? periodOf(period, previous) : undefined
}

/** Who gets reports on a user's reading, and which mails he gets himself. */
export const Subscribe: Controller = {
  path: 'rest/subscribe',
  actions: {
    'GET userSubscribe': requireSession(({ user, data }, { state }) => {
      if (!isAllowed(user, data)) return createRefusal('These email settings belong to somebody else.')
      const { recipients, own, news } = findSubscription(state, asText(data.userId))
      return {
        teacherSubscribe: recipients,
        selfSubscribe: own ? [{ reportType: own }] : [],
        newsSubscribe: news ? [{ reportType: news }] : [],
      }
    }),
    'PUT userSubscribe': requireSession(({ user, data }, { state }) => {
      if (!isAllowed(user, data)) return createRefusal('These email settings belong to somebody else.')
      const previous = findSubscription(state, asText(data.userId))
      const request = asRecord(data.updateRequest)
      const changes = request.teacherEmailsUpdatesActions
      const recipients = (Array.isArray(changes) ? changes : [])
        .map(asRecord)
        .reduce(changeRecipients, previous.recipients)
      if (recipients.some(({ email }) => !/^[^\s@]+@[^\s@]+\.[^\s@.]+$/.test(email))) {
        return createRefusal('This is not a valid email address.')
      }
      if (recipients.length > LONGEST_LIST)
        return createRefusal(`You can send reports to up to ${LONGEST_LIST} people.`)
      state.subscriptions = state.subscriptions.filter((subscription) => subscription !== previous)
      state.subscriptions.push({
        userId: previous.userId,
        recipients,
        own: changePeriod(previous.own, request.selfNotify, request.selfNotifyReportType),
        news: changePeriod(previous.news, request.newsNotify, request.newsNotifyReportType),
      })
      return {}
    }),
    'GET unsubscribePageUrl': requireSession(({ user, data, origin }) =>
      data.userId === user.id
        ? { url: `${origin}/server/outside/mails/` }
        : createRefusal('These email settings belong to somebody else.'),
    ),
  },
}
