import type { Services } from '../Services'
import { createAccountTask } from './accountTasks'

/** How many of the latest emails stay in `sentEmails`, where tests read them. */
const MAX_KEPT_EMAILS = 100

interface Email {
  to: string
  taskType: string
  userId: string
  registrationId?: string
}

/**
 * Creates a link that confirms an email address or leads to a new password. It is printed in the terminal, because this
 * server sends no emails.
 */
export function printEmailWithLink(
  { state, sentEmails, print }: Services,
  clientUrl: string,
  { to, ...taskFields }: Email,
): void {
  const { taskType, code } = createAccountTask(state, taskFields)
  const link = `${clientUrl}#/?taskConfirmationHashCode=${code}&confirm=true`
  sentEmails.push({ to, taskType, link })
  sentEmails.splice(0, sentEmails.length - MAX_KEPT_EMAILS)
  print(`Instead of sending an email to ${to} (${taskType}), here is its link: ${link}`)
}
