import type { Services } from '../Services'
import { createAccountTask } from './accountTasks'

/** Only the last ones are kept. */
const keptMails = 100

interface Mailed {
  to: string
  taskType: string
  userId: string
  registrationId?: string
}

/** Sends a link that confirms an address, or leads to a new password. */
export function printEmailWithLink(
  { state, sentEmails, print }: Services,
  clientAddress: string,
  { to, ...subject }: Mailed,
): void {
  const { taskType, code } = createAccountTask(state, subject)
  const link = `${clientAddress}#/?taskConfirmationHashCode=${code}&confirm=true`
  sentEmails.push({ to, taskType, link })
  sentEmails.splice(0, sentEmails.length - keptMails)
  print(`Mail to ${to}, ${taskType}: ${link}`)
}
