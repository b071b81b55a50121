import { translationKey } from '@/i18n/LocalizationService'
import type { ConfirmResult } from '@/session/UserService'

/** The result of opening an emailed link. */
export type TaskOutcome = 'confirmed' | 'newPassword' | 'expired' | 'alreadyUsed' | 'notFound' | 'unknown'

/** The message keys of the popup's titles. */
export const outcomeTitles: Partial<Record<TaskOutcome, string>> = {
  confirmed: translationKey('RegisterUserProfile.label.emailConfirmationMessage'),
  expired: translationKey('Confirmation.linkExpired'),
  alreadyUsed: translationKey('Confirmation.linkAlreadyUsed'),
  notFound: translationKey('server.auth.hashCode.notFound.error'),
}

const outcomes: Record<string, Partial<Record<string, TaskOutcome>>> = {
  // "Processed" means that the email address was confirmed earlier.
  RegisterUserProfile: { Confirm: 'confirmed', Processed: 'confirmed', Expired: 'expired' },
  ResetPassword: { Confirm: 'newPassword', Processed: 'alreadyUsed', Expired: 'expired' },
}

/** Throws if the server's response is empty or contains an unknown task. */
export function getTaskOutcome(result: ConfirmResult | undefined): TaskOutcome {
  if (!result?.data) {
    if (result?.message) return 'notFound'
    throw new Error('No data in response from server')
  }
  const { taskType, status } = result.data
  const taskOutcomes = outcomes[taskType]
  if (!taskOutcomes) throw new Error(`Task ${taskType} was not found`)
  return taskOutcomes[status] ?? 'unknown'
}
