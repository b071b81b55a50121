import { getLogger } from '@/core/logging/Logger'
import type { ReportPeriod } from '@/core/constants/account/ReportPeriods'
import type { ReportRecipient } from '@/session/mails/SubscriptionRequestFactory'
import type { SubscriptionUpdate } from '@/session/mails/SubscriptionStore'
import { useSubscriptionStore } from '@/session/mails/useSubscriptionStore'

const logger = getLogger('ShareActivity')

/** A failed request holds what was sent, addresses too: only its words may be logged. */
const describe = (error: unknown): string => (error instanceof Error ? error.message : 'no answer')

/** Changes to who gets reports: each shows at once, and is taken back when the server does not take it. */
export function useReportRecipients() {
  const { getters, commit, dispatch } = useSubscriptionStore()
  const getList = () => getters['SubscriptionStore/getUserSubscriptionView'].emailList

  async function send(update: SubscriptionUpdate, takeBack: () => unknown): Promise<boolean> {
    try {
      await dispatch('SubscriptionStore/updateSubscribe', update)
      return true
    } catch (error) {
      logger.error(`Could not update subscriptions: ${describe(error)}`)
      void takeBack()
      void dispatch('ManagePopupStore/openSystemExceptionToaster')
      return false
    }
  }

  return {
    async fill(userId: string): Promise<void> {
      try {
        await dispatch('SubscriptionStore/fillStore', userId)
      } catch (error) {
        logger.error(`Get error on fill SubscriptionStore error: ${describe(error)}`)
      }
    },
    async add(email: string): Promise<void> {
      if (!(await dispatch('SubscriptionStore/addEmail', email))) return
      await send({ type: 'addTeacherEmail', data: { email } }, () =>
        dispatch('SubscriptionStore/deleteEmail', email),
      )
    },
    async remove(email: string): Promise<void> {
      const index = getList().findIndex((recipient) => recipient.email === email)
      const recipient = getList()[index]
      if (!recipient) return
      await dispatch('SubscriptionStore/deleteEmail', email)
      await send({ type: 'deleteTeacherEmail', data: { email } }, () =>
        commit('SubscriptionStore/setEmailList', getList().toSpliced(index, 0, recipient)),
      )
    },
    async changePeriod({ email, reportType }: ReportRecipient): Promise<void> {
      const previous = getList().find((recipient) => recipient.email === email)
      if (!previous) return
      await dispatch('SubscriptionStore/changeTeacherReportType', { email, reportType })
      await send({ type: 'changeTeacherReportType', data: { email, reportType } }, () =>
        dispatch('SubscriptionStore/changeTeacherReportType', previous),
      )
    },
    async notifySelf(selfNotify: boolean): Promise<void> {
      await dispatch('SubscriptionStore/changeSelfNotify', selfNotify)
      const isSaved = await send({ type: 'addSelfNotify', data: { selfNotify } }, () =>
        dispatch('SubscriptionStore/changeSelfNotify', !selfNotify),
      )
      // Switched on again, reports begin with the usual period.
      if (isSaved && !selfNotify) commit('SubscriptionStore/setSelfNotifyReportType')
    },
    async notifyOfNews(newsNotify: boolean): Promise<void> {
      await dispatch('SubscriptionStore/changeNewsNotify', newsNotify)
      await send({ type: 'addNewsNotify', data: { newsNotify } }, () =>
        dispatch('SubscriptionStore/changeNewsNotify', !newsNotify),
      )
    },
    async changeOwnPeriod(reportType: ReportPeriod): Promise<void> {
      const previous = getters['SubscriptionStore/getUserSubscriptionView'].selfNotifyReportType
      await dispatch('SubscriptionStore/changeSelfNotifyReportType', reportType)
      await send({ type: 'changeSelfNotifyReportType', data: { reportType } }, () =>
        dispatch('SubscriptionStore/changeSelfNotifyReportType', previous),
      )
    },
  }
}
