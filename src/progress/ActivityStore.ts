import dayjs from 'dayjs'
import { createFieldAccessors } from '@/core/createFieldAccessors'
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
import { requestForCurrentUser } from '@/session/requestForCurrentUser'

export type UserActivity = Pick<UserActivityDocument, 'activity' | 'achievement' | 'settings'>

interface State {
  /** Null until it is loaded. Frozen: every change replaces the whole object. */
  userActivity: Readonly<Partial<UserActivity>> | null
  /** True if the activity list on the dashboard is empty. The download of a report is then disabled. */
  isNoResult: boolean
}

type Store = ActionStore<State>

const createState = (): State => ({ userActivity: null, isNoResult: true })

const { read, write } = createFieldAccessors<State>()

const findActivityOfToday = (userActivity: State['userActivity']): ActivityDay | undefined => {
  const today = getReadingDay(dayjs()).format(AppConstants.USER_ACTIVITY_DATE_FORMAT)
  return userActivity?.activity?.find(({ date }) => date === today)
}

/** Returns undefined if the request fails or another user has signed in since. The store must then stay as it is. */
async function fetchActivity(store: Store): Promise<Partial<UserActivity> | undefined> {
  const userId = store.getters['UserStore/getUserId']
  const response = await requestForCurrentUser(store, () =>
    RequestService.request<UserActivity>('get', 'UserProgress', 'userActivity', { userId }),
  )
  return response?.ok ? (response.data ?? {}) : undefined
}

const isUserActivity = (document: StoredDocument): document is UserActivityDocument =>
  document.type === 'userActivity' && !document._deleted

/** How much the user has read on each day, and their daily goal. The progress in each book is in `ProgressStore`. */
export const ActivityStore = {
  state: createState,
  getters: {
    getUserAchievements: (state: State): Achievement | undefined => state.userActivity?.achievement,
    /** Returns the days from `firstDate` ("YYYY-MM-DD") on, without those on which the user read less than a minute. */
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
    /** Stores the activity of the given document, or fetches it if there is none. */
    async fillUserActivity(store: Store, document?: UserActivityDocument): Promise<void> {
      const activity = document ?? (await fetchActivity(store))
      if (activity) store.commit('ActivityStore/setUserActivity', activity)
    },
    /** Rejects if the settings can't be saved. */
    async saveUserActivitySettings(store: Store, settings: GoalSettings): Promise<void> {
      const userId = store.getters['UserStore/getUserId']
      const response = await requestForCurrentUser(store, () =>
        RequestService.request<UserActivity>('post', 'UserProgress', 'updateActivitySettings', {
          userId,
          settings,
        }),
      )
      // Another user has signed in since. The activity in the store is theirs.
      if (!response) return
      if (!response.ok || !response.data) throw new Error('The activity settings were not saved')
      store.commit('ActivityStore/setUserActivity', response.data)
    },
    /** Stores the activity that a save of progress returns. Congratulates the user if it reaches today's goal. */
    async setUserActivity(store: Store, activity: Partial<UserActivity>): Promise<void> {
      const { userActivity: previous } = store.state
      const todayBefore = findActivityOfToday(previous)
      store.commit('ActivityStore/setUserActivity', activity)
      const today = findActivityOfToday(activity)
      // Without new minutes, the goal is only reached because it was lowered. That is not congratulated.
      const hasJustReachedGoal =
        today?.achievedGoal && !todayBefore?.achievedGoal && today.minutesRead !== todayBefore?.minutesRead
      if (!previous || !hasJustReachedGoal || !store.getters['ContextStore/isActivityGoalEnabled']) return
      await store.dispatch('ManagePopupStore/openToaster', {
        text: localize('UserActivity.toaster.congratulation'),
        toasterIcon: 'ico-book-line',
      })
    },
  },

  async onDocuments(store: AppStore, { documents, areOthersOutdated }: DocumentArrival): Promise<void> {
    const activity = documents.find(isUserActivity)
    if (activity || areOthersOutdated) {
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
