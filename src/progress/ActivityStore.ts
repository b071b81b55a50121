import { accessFields } from '@/core/accessFields'
import { AppConstants } from '@/core/constants/AppConstants'
import type { ActionStore } from '@/core/store'
import { DateUtils } from '@/core/utilities/DateUtils'
import { getReadingDay } from '@/core/utilities/getReadingDay'
import { RequestService } from '@/data/RequestService'
import type {
  Achievement,
  ActivityDay,
  GoalSettings,
  UserActivityDocument,
} from '@/data/documents/UserDocuments'
import { LocalizationService } from '@/i18n/LocalizationService'

export type UserActivity = Pick<UserActivityDocument, 'activity' | 'achievement' | 'settings'>

interface State {
  /** Never changed in place. */
  userActivity: Readonly<Partial<UserActivity>> | null
  /** The dashboard shows an empty list. */
  isNoResult: boolean
}

type Store = ActionStore<State>

const { read, write } = accessFields<State>()

const findToday = (activity: State['userActivity']): ActivityDay | undefined => {
  const today = getReadingDay(DateUtils.get()).format(AppConstants.USER_ACTIVITY_DATE_FORMAT)
  return activity?.activity?.find(({ date }) => date === today)
}

/** How much the user reads, day by day. */
export const ActivityStore = {
  state: (): State => ({ userActivity: null, isNoResult: true }),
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
    setUserActivity(state: State, activity: Partial<UserActivity>): void {
      state.userActivity = Object.freeze(activity)
    },
    setIsNoResult: write('isNoResult'),
  },
  actions: {
    /** Without a document the records are asked. */
    async fillUserActivity(store: Store, document?: UserActivityDocument): Promise<void> {
      const userId = store.getters['UserStore/getUserId']
      const activity =
        document ??
        (await RequestService.request<UserActivity>('get', 'UserProgress', 'userActivity', { userId })).data
      store.commit('ActivityStore/setUserActivity', activity ?? {})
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
        text: LocalizationService.localize('UserActivity.toaster.congratulation'),
        toasterIcon: 'ico-book-line',
      })
    },
  },
}

declare module '@/core/store' {
  interface StoreModules {
    ActivityStore: typeof ActivityStore
  }
}
