import { isNull, omitBy } from 'es-toolkit'
import { createFieldAccessors } from '@/core/createFieldAccessors'
import { ReportPeriods, type ReportPeriod } from '@/core/constants/account/ReportPeriods'
import { getLogger } from '@/core/logging/Logger'
import type { ActionStore, AppStore } from '@/core/store'
import type { HttpResponse } from '@/data/fetchResponse'
import { isRefusal } from '@/data/isRefusal'
import { RestClient } from '@/data/RestClient'
import { requestForCurrentUser } from '@/session/requestForCurrentUser'
import { isSameEmail } from '@/session/subscriptions/isSameEmail'
import {
  SubscriptionRequestFactory,
  type ReportRecipient,
  type SubscriptionRequest,
} from '@/session/subscriptions/SubscriptionRequestFactory'

interface State {
  /**
   * True until the user changes a preference. If a guest has changed one, their preferences are sent again with
   * "saveState" after the sign-in, for the account. Deleting a recipient does not count, because "saveState" only adds
   * recipients.
   */
  pristine: boolean
  userId: string
  /** The other people who receive reports on the user's reading. */
  emailList: ReportRecipient[]
  /** Whether the user receives these reports, too. */
  selfNotify: boolean
  newsNotify: boolean
  /** "" until the user has chosen a period. */
  selfNotifyReportType: ReportPeriod | ''
  newsNotifyReportType: ReportPeriod | ''
  unsubscribePageUrl: string
}

interface SubscriptionResponse {
  teacherSubscribe?: ReportRecipient[]
  selfSubscribe?: { reportType: ReportPeriod }[]
  newsSubscribe?: { reportType: ReportPeriod }[]
}

/** The preferences as the account page and the sharing popup show them. */
export interface SubscriptionView {
  emailList: ReportRecipient[]
  selfNotify: boolean
  selfNotifyReportType: ReportPeriod
  newsNotify: boolean
  newsNotifyReportType: ReportPeriod
}

/** One change to send to the server. */
export type SubscriptionUpdate =
  | { type: 'addTeacherEmail' | 'deleteTeacherEmail'; data: { email: string } }
  /** Adds a recipient of emails about another user's reading. */
  | { type: 'addStudentEmail'; data: { email: string; userId: string } }
  | { type: 'addSelfNotify'; data: { selfNotify: boolean } }
  | { type: 'addNewsNotify'; data: { newsNotify: boolean } }
  | {
      type: 'changeSelfNotifyReportType' | 'changeNewsNotifyReportType'
      data: { reportType: ReportPeriod }
    }
  | { type: 'changeTeacherReportType'; data: ReportRecipient }
  /** Sends all recipients, and the emails that are switched on. Those that are off may be on in the account. */
  | { type: 'saveState'; data: null }

type Store = ActionStore<State, 'SubscriptionStore'>

const MAX_RECIPIENTS = 5

const logger = getLogger('SubscriptionStore')
const { read, write } = createFieldAccessors<State>()

const createState = (): State => ({
  pristine: true,
  userId: '',
  emailList: [],
  selfNotify: false,
  newsNotify: false,
  selfNotifyReportType: '',
  newsNotifyReportType: '',
  unsubscribePageUrl: '',
})

const createView = (state: State): SubscriptionView => ({
  emailList: state.emailList,
  selfNotify: state.selfNotify,
  selfNotifyReportType: state.selfNotifyReportType || ReportPeriods.WEEKLY,
  newsNotify: state.newsNotify,
  newsNotifyReportType: state.newsNotifyReportType || ReportPeriods.WEEKLY,
})

function createRequest(state: State, update: SubscriptionUpdate): SubscriptionRequest | undefined {
  const { userId } = state
  const factory = SubscriptionRequestFactory
  switch (update.type) {
    case 'addTeacherEmail':
      return factory.createAddEmailRequest([update.data.email], userId)
    case 'addStudentEmail':
      return factory.createAddEmailRequest([update.data.email], update.data.userId)
    case 'deleteTeacherEmail':
      return factory.createDeleteEmailRequest([update.data.email], userId)
    case 'addSelfNotify':
      return factory.createSelfNotifyRequest(update.data.selfNotify, userId)
    case 'addNewsNotify':
      return factory.createNewsNotifyRequest(update.data.newsNotify, userId)
    case 'changeSelfNotifyReportType':
      return factory.createSelfNotifyReportTypeRequest(update.data.reportType, userId)
    case 'changeNewsNotifyReportType':
      return factory.createNewsNotifyReportTypeRequest(update.data.reportType, userId)
    case 'changeTeacherReportType':
      return factory.createTeacherReportTypeRequest(update.data.email, update.data.reportType, userId)
    case 'saveState': {
      const { emailList, selfNotify, selfNotifyReportType, newsNotify, newsNotifyReportType } =
        createView(state)
      const enabledEmails = {
        ...(selfNotify && { selfNotify, selfNotifyReportType }),
        ...(newsNotify && { newsNotify, newsNotifyReportType }),
      }
      return factory.createUserSubscribeRequest(emailList, enabledEmails, userId)
    }
    // An unknown type, which only a caller without type checks could pass.
    default:
      return undefined
  }
}

/**
 * The user's preferences for emails: reports on reading, their recipients, and news. In names, a recipient of the
 * reports is also called "teacher" or "email". The form first changes the store, for example with `changeSelfNotify`,
 * and then sends the change with `updateSubscribe`.
 */
export const SubscriptionStore = {
  state: createState,
  getters: {
    getSubscriptionUserId: read('userId'),
    isPristine: read('pristine'),
    getUserSubscriptionView: createView,
    getUnsubscribePageUrl: read('unsubscribePageUrl'),
  },
  mutations: {
    setEmailList: write('emailList'),
    addEmailList(state: State, email: string): void {
      state.emailList = [...state.emailList, { email, reportType: ReportPeriods.WEEKLY }]
    },
    deleteItemEmailList(state: State, email: string): void {
      state.emailList = state.emailList.filter((recipient) => recipient.email !== email)
    },
    setTeacherReportType(state: State, { email, reportType }: ReportRecipient): void {
      state.emailList = state.emailList.map((recipient) =>
        recipient.email === email ? { email, reportType } : recipient,
      )
    },
    setSelfNotify: write('selfNotify'),
    setNewsNotify: write('newsNotify'),
    setSelfNotifyReportType(state: State, period: ReportPeriod | '' = ''): void {
      state.selfNotifyReportType = period
    },
    setNewsNotifyReportType(state: State, period: ReportPeriod | '' = ''): void {
      state.newsNotifyReportType = period
    },
    setUserId: write('userId'),
    setPristine: write('pristine'),
    setUnsubscribePageUrl: write('unsubscribePageUrl'),
    resetStore(state: State): void {
      Object.assign(state, createState())
    },
  },
  actions: {
    /** Loads the preferences of a user. */
    async fillStore(store: Store, userId: string): Promise<void> {
      const response = await requestForCurrentUser(store, () =>
        RestClient.restRequest<SubscriptionResponse | null>('get', 'Subscribe', 'userSubscribe', { userId }),
      )
      if (!response) return
      const { data } = response
      if (isRefusal(data)) throw new Error('The server has refused the email preferences')
      // Some servers send null for an empty list.
      const { teacherSubscribe = [], selfSubscribe = [], newsSubscribe = [] } = omitBy(data ?? {}, isNull)
      const recipients = teacherSubscribe.map(({ email, reportType }) => ({ email, reportType }))
      store.commit('SubscriptionStore/setUserId', userId)
      store.commit('SubscriptionStore/setEmailList', recipients)
      store.commit('SubscriptionStore/setSelfNotify', selfSubscribe.length > 0)
      store.commit('SubscriptionStore/setNewsNotify', newsSubscribe.length > 0)
      store.commit('SubscriptionStore/setSelfNotifyReportType', selfSubscribe[0]?.reportType)
      store.commit('SubscriptionStore/setNewsNotifyReportType', newsSubscribe[0]?.reportType)
    },
    /** Sends a change that is already in the store. Rejects if the server has not saved it. */
    async updateSubscribe(store: Store, update: SubscriptionUpdate): Promise<HttpResponse> {
      const request = createRequest(store.state, update)
      if (!request) {
        logger.error(`Unsupported subscribe event:${update.type}`)
        return Promise.reject()
      }
      const response = await RestClient.restRequest('put', 'Subscribe', 'userSubscribe', request)
      if (isRefusal(response.data)) throw new Error('The server has refused the email preferences')
      return response
    },
    /**
     * Returns false if the address is already in the list, or if the list is full. `pristine` becomes false even then,
     * so the preferences of a guest are sent again after the sign-in.
     */
    async addEmail(store: Store, email: string): Promise<boolean> {
      const { emailList } = store.state
      const isListed = emailList.some((recipient) => isSameEmail(recipient.email, email))
      const canAdd = emailList.length < MAX_RECIPIENTS && !isListed
      if (canAdd) store.commit('SubscriptionStore/addEmailList', email)
      store.commit('SubscriptionStore/setPristine', false)
      return canAdd
    },
    /** Only changes the store. `updateSubscribe` must delete the recipient on the server. */
    async deleteEmail(store: Store, email: string): Promise<void> {
      store.commit('SubscriptionStore/deleteItemEmailList', email)
    },
    async changeSelfNotify(store: Store, isEnabled: boolean): Promise<void> {
      store.commit('SubscriptionStore/setSelfNotify', isEnabled)
      store.commit('SubscriptionStore/setPristine', false)
    },
    async changeNewsNotify(store: Store, isEnabled: boolean): Promise<void> {
      store.commit('SubscriptionStore/setNewsNotify', isEnabled)
      store.commit('SubscriptionStore/setPristine', false)
    },
    async changeSelfNotifyReportType(store: Store, period: ReportPeriod): Promise<void> {
      store.commit('SubscriptionStore/setSelfNotifyReportType', period)
      store.commit('SubscriptionStore/setPristine', false)
    },
    async changeNewsNotifyReportType(store: Store, period: ReportPeriod): Promise<void> {
      store.commit('SubscriptionStore/setNewsNotifyReportType', period)
      store.commit('SubscriptionStore/setPristine', false)
    },
    async changeTeacherReportType(store: Store, recipient: ReportRecipient): Promise<void> {
      store.commit('SubscriptionStore/setTeacherReportType', recipient)
      store.commit('SubscriptionStore/setPristine', false)
    },
    async fetchEmailPreferencesLink(store: Store): Promise<void> {
      const userId = store.getters['UserStore/getUserId']
      const response = await requestForCurrentUser(store, () =>
        RestClient.restRequest<{ url?: string } | null>('get', 'Subscribe', 'unsubscribePageUrl', { userId }),
      )
      if (response?.data?.url) store.commit('SubscriptionStore/setUnsubscribePageUrl', response.data.url)
    },
    async openEmailPreferences(store: Store): Promise<void> {
      if (!store.state.unsubscribePageUrl) await store.dispatch('SubscriptionStore/fetchEmailPreferencesLink')
      const url = store.state.unsubscribePageUrl
      if (url) await store.dispatch('ContextStore/openUrl', { url, unsecure: true })
    },
  },
  onSignOut(store: AppStore<'SubscriptionStore'>): void {
    store.commit('SubscriptionStore/resetStore')
  },
}

declare module '@/core/store' {
  interface LateStoreModules {
    SubscriptionStore: typeof SubscriptionStore
  }
}
