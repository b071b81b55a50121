import { translationKey } from '@/i18n/LocalizationService'
import type { ConfirmResult } from '@/session/UserService'

/** What has come of a link; without a title there is nothing to say. */
export type TaskOutcome = 'confirmed' | 'newPassword' | 'expired' | 'alreadyUsed' | 'notFound' | 'unknown'

export const outcomeTitles: Partial<Record<TaskOutcome, string>> = {
  confirmed: translationKey('RegisterUserProfile.label.emailConfirmationMessage'),
  expired: translationKey('Confirmation.linkExpired'),
  alreadyUsed: translationKey('Confirmation.linkAlreadyUsed'),
  notFound: translationKey('server.auth.hashCode.notFound.error'),
}

const outcomes: Record<string, Partial<Record<string, TaskOutcome>>> = {
  // An address that is confirmed already is as good.
  RegisterUserProfile: { Confirm: 'confirmed', Processed: 'confirmed', Expired: 'expired' },
  ResetPassword: { Confirm: 'newPassword', Processed: 'alreadyUsed', Expired: 'expired' },
}

/** Fails for an answer that makes no sense. */
export function getTaskOutcome(result: ConfirmResult | undefined): TaskOutcome {
  if (!result?.data) {
    if (result?.message) return 'notFound'
    throw new Error('No data in response from server')
  }
  const { taskType, status } = result.data
  const ofTask = outcomes[taskType]
  if (!ofTask) throw new Error(`Task ${taskType} was not found`)
  return ofTask[status] ?? 'unknown'
}
