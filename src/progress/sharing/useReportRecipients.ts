import { getLogger } from '@/core/logging/Logger'
import type { ReportPeriod } from '@/core/constants/account/ReportPeriods'
import type { ReportRecipient } from '@/session/subscriptions/SubscriptionRequestFactory'
import type { SubscriptionUpdate } from '@/session/subscriptions/SubscriptionStore'
import { useSubscriptionStore } from '@/session/subscriptions/useSubscriptionStore'

const logger = getLogger('ShareActivity')

/** Returns what may be logged. The whole error of a failed request also contains the email addresses that were sent. */
const getErrorMessage = (error: unknown): string => (error instanceof Error ? error.message : 'unknown error')

/**
 * Changes who receives activity reports, and whether the user receives emails with news. A change is shown immediately,
 * and undone if the server does not save it.
 *
 * In the requests, the recipients are called teachers, and `reportType` is the period of the reports, such as "daily".
 * "Self" in names means that the user receives the reports, too.
 */
export function useReportRecipients() {
  const { getters, commit, dispatch } = useSubscriptionStore()
  const getRecipients = () => getters['SubscriptionStore/getUserSubscriptionView'].emailList

  /** Returns false if the update has failed, or if the store contains the preferences of another user by then. */
  async function sendUpdate(update: SubscriptionUpdate, undo: () => unknown): Promise<boolean> {
    const userId = getters['SubscriptionStore/getSubscriptionUserId']
    const isSameUser = (): boolean => getters['SubscriptionStore/getSubscriptionUserId'] === userId
    try {
      await dispatch('SubscriptionStore/updateSubscribe', update)
      return isSameUser()
    } catch (error) {
      logger.error(`Could not update subscriptions: ${getErrorMessage(error)}`)
      if (isSameUser()) void undo()
      void dispatch('ManagePopupStore/openSystemExceptionToaster')
      return false
    }
  }

  return {
    async load(userId: string): Promise<void> {
      try {
        await dispatch('SubscriptionStore/fillStore', userId)
      } catch (error) {
        logger.error(`Get error on fill SubscriptionStore error: ${getErrorMessage(error)}`)
      }
    },
    async add(email: string): Promise<void> {
      const isAdded = await dispatch('SubscriptionStore/addEmail', email)
      // The address is already in the list, or the list is full.
      if (!isAdded) return
      await sendUpdate({ type: 'addTeacherEmail', data: { email } }, () =>
        dispatch('SubscriptionStore/deleteEmail', email),
      )
    },
    async remove(email: string): Promise<void> {
      const index = getRecipients().findIndex((recipient) => recipient.email === email)
      const recipient = getRecipients()[index]
      if (!recipient) return
      await dispatch('SubscriptionStore/deleteEmail', email)
      await sendUpdate({ type: 'deleteTeacherEmail', data: { email } }, () =>
        commit('SubscriptionStore/setEmailList', getRecipients().toSpliced(index, 0, recipient)),
      )
    },
    async changeRecipientReportPeriod({ email, reportType }: ReportRecipient): Promise<void> {
      const previous = getRecipients().find((recipient) => recipient.email === email)
      if (!previous) return
      await dispatch('SubscriptionStore/changeTeacherReportType', { email, reportType })
      await sendUpdate({ type: 'changeTeacherReportType', data: { email, reportType } }, () =>
        dispatch('SubscriptionStore/changeTeacherReportType', previous),
      )
    },
    async setSelfNotify(selfNotify: boolean): Promise<void> {
      await dispatch('SubscriptionStore/changeSelfNotify', selfNotify)
      const isSaved = await sendUpdate({ type: 'addSelfNotify', data: { selfNotify } }, () =>
        dispatch('SubscriptionStore/changeSelfNotify', !selfNotify),
      )
      // Resets the period: if the reports are switched on again, they start with the default one.
      if (isSaved && !selfNotify) commit('SubscriptionStore/setSelfNotifyReportType')
    },
    /** Unlike `setSelfNotify`, resets no period, because the user cannot choose one for the news. */
    async setNewsNotify(newsNotify: boolean): Promise<void> {
      await dispatch('SubscriptionStore/changeNewsNotify', newsNotify)
      await sendUpdate({ type: 'addNewsNotify', data: { newsNotify } }, () =>
        dispatch('SubscriptionStore/changeNewsNotify', !newsNotify),
      )
    },
    async changeOwnReportPeriod(reportType: ReportPeriod): Promise<void> {
      const previous = getters['SubscriptionStore/getUserSubscriptionView'].selfNotifyReportType
      await dispatch('SubscriptionStore/changeSelfNotifyReportType', reportType)
      await sendUpdate({ type: 'changeSelfNotifyReportType', data: { reportType } }, () =>
        dispatch('SubscriptionStore/changeSelfNotifyReportType', previous),
      )
    },
  }
}
