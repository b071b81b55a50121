import dayjs from 'dayjs'
import { accessFields } from '@/core/accessFields'
import { AppConstants } from '@/core/constants/AppConstants'
import type { ActionStore, AppStore, DocumentArrival } from '@/core/store'
import type { StoredDocument } from '@/core/StoredDocument'
import { getReadingDay } from '@/core/utilities/getReadingDay'
import { RequestService } from '@/data/RequestService'
import type {
  Achievement,
  ActivityDay,
  GoalSettings,
  UserActivityDocument,
} from '@/data/documents/UserDocuments'
import { localize } from '@/i18n/LocalizationService'
import { loadForUser } from '@/session/loadForUser'

export type UserActivity = Pick<UserActivityDocument, 'activity' | 'achievement' | 'settings'>

interface State {
  /** Never changed in place. */
  userActivity: Readonly<Partial<UserActivity>> | null
  /** The dashboard shows an empty list. */
  isNoResult: boolean
}

type Store = ActionStore<State>

const createState = (): State => ({ userActivity: null, isNoResult: true })

const { read, write } = accessFields<State>()

const findToday = (activity: State['userActivity']): ActivityDay | undefined => {
  const today = getReadingDay(dayjs()).format(AppConstants.USER_ACTIVITY_DATE_FORMAT)
  return activity?.activity?.find(({ date }) => date === today)
}

/** Nothing when nobody answers: then what is known stays. */
async function requestActivity(store: Store): Promise<Partial<UserActivity> | undefined> {
  const userId = store.getters['UserStore/getUserId']
  const answer = await loadForUser(store, () =>
    RequestService.request<UserActivity>('get', 'UserProgress', 'userActivity', { userId }),
  )
  return answer?.ok ? (answer.data ?? {}) : undefined
}

const isUserActivity = (document: StoredDocument): document is UserActivityDocument =>
  document.type === 'userActivity' && !document._deleted

/** How much the user reads, day by day. */
export const ActivityStore = {
  state: createState,
  getters: {
    getUserAchievements: (state: State): Achievement | undefined => state.userActivity?.achievement,
    /** The days from this date on ("YYYY-MM-DD") on which something was read. */
    getUserActivity:
      (state: State) =>
      (firstDate = ''): ActivityDay[] =>
        (state.userActivity?.activity ?? []).filter(
          ({ date, minutesRead }) => date >= firstDate && minutesRead >= 1,
        ),
    getUserActivitySettings: (state: State): GoalSettings | undefined => state.userActivity?.settings,
    isNoResult: read('isNoResult'),
  },
  mutations: {
    resetStore(state: State): void {
      Object.assign(state, createState())
    },
    setUserActivity(state: State, activity: Partial<UserActivity>): void {
      state.userActivity = Object.freeze(activity)
    },
    setIsNoResult: write('isNoResult'),
  },
  actions: {
    /** Without a document the records are asked. */
    async fillUserActivity(store: Store, document?: UserActivityDocument): Promise<void> {
      const activity = document ?? (await requestActivity(store))
      if (activity) store.commit('ActivityStore/setUserActivity', activity)
    },
    /** Rejects when they are not saved. */
    async saveUserActivitySettings(store: Store, settings: GoalSettings): Promise<void> {
      const userId = store.getters['UserStore/getUserId']
      const { ok, data } = await RequestService.request<UserActivity>(
        'post',
        'UserProgress',
        'updateActivitySettings',
        { userId, settings },
      )
      if (!ok || !data) throw new Error('The activity settings were not saved')
      store.commit('ActivityStore/setUserActivity', data)
    },
    /** After each save of progress: the one that reaches the goal of the day is congratulated on. */
    async setUserActivity(store: Store, activity: Partial<UserActivity>): Promise<void> {
      const { userActivity: previous } = store.state
      const before = findToday(previous)
      store.commit('ActivityStore/setUserActivity', activity)
      const now = findToday(activity)
      const isReached = now?.achievedGoal && !before?.achievedGoal && now.minutesRead !== before?.minutesRead
      if (!previous || !isReached || !store.getters['ContextStore/isActivityGoalEnabled']) return
      await store.dispatch('ManagePopupStore/openToaster', {
        text: localize('UserActivity.toaster.congratulation'),
        toasterIcon: 'ico-book-line',
      })
    },
  },

  async onDocuments(store: AppStore, { documents, isFirst }: DocumentArrival): Promise<void> {
    const activity = documents.find(isUserActivity)
    if (activity || isFirst || !documents.length) {
      await store.dispatch('ActivityStore/fillUserActivity', activity)
    }
  },
  onSignOut(store: AppStore): void {
    store.commit('ActivityStore/resetStore')
  },
}

declare module '@/core/store' {
  interface StoreModules {
    ActivityStore: typeof ActivityStore
  }
}
