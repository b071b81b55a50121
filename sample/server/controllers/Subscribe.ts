import { type Controller, refusal, session } from '../rest/Controller'
import { recordOf, textOf } from '../rest/fields'
import { form } from '../rest/form'
import type { Account, MailSubscription, SampleState } from '../state/SampleState'

const LONGEST_LIST = 5

const periodOf = (value: unknown, previous = 'weekly'): string => form.short(value) || previous

const findSubscription = ({ subscriptions }: SampleState, userId: string): MailSubscription =>
  subscriptions.find((subscription) => subscription.userId === userId) ?? { userId, recipients: [] }

const isAllowed = ({ id, adminRole }: Account, { userId }: Record<string, unknown>): boolean =>
  userId === id || (adminRole && textOf(userId) !== '')

type Recipients = MailSubscription['recipients']

/** An "add" of a known address sets its period. */
function changeRecipients(recipients: Recipients, change: Record<string, unknown>): Recipients {
  const email = form.short(change.email) ?? ''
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
    'GET userSubscribe': session(({ user, data }, { state }) => {
      if (!isAllowed(user, data)) return refusal('These email settings belong to somebody else.')
      const { recipients, own, news } = findSubscription(state, textOf(data.userId))
      return {
        teacherSubscribe: recipients,
        selfSubscribe: own ? [{ reportType: own }] : [],
        newsSubscribe: news ? [{ reportType: news }] : [],
      }
    }),
    'PUT userSubscribe': session(({ user, data }, { state }) => {
      if (!isAllowed(user, data)) return refusal('These email settings belong to somebody else.')
      const previous = findSubscription(state, textOf(data.userId))
      const request = recordOf(data.updateRequest)
      const changes = request.teacherEmailsUpdatesActions
      const recipients = (Array.isArray(changes) ? changes : [])
        .map(recordOf)
        .reduce(changeRecipients, previous.recipients)
      if (recipients.some(({ email }) => !/^[^\s@]+@[^\s@]+\.[^\s@.]+$/.test(email))) {
        return refusal('This is not a valid email address.')
      }
      if (recipients.length > LONGEST_LIST)
        return refusal(`You can send reports to up to ${LONGEST_LIST} people.`)
      state.subscriptions = state.subscriptions.filter((subscription) => subscription !== previous)
      state.subscriptions.push({
        userId: previous.userId,
        recipients,
        own: changePeriod(previous.own, request.selfNotify, request.selfNotifyReportType),
        news: changePeriod(previous.news, request.newsNotify, request.newsNotifyReportType),
      })
      return {}
    }),
    'GET unsubscribePageUrl': session(({ user, data, origin }) =>
      data.userId === user.id
        ? { url: `${origin}/server/outside/mails/` }
        : refusal('These email settings belong to somebody else.'),
    ),
  },
}
