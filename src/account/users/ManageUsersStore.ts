import { isEqual, pickBy } from 'es-toolkit'
import {
  createNewProfile,
  createProfile,
  type ListedUser,
  type ManagedUserProfile,
} from '@/account/users/ManagedUserProfile'
import { addMissingPlatforms, type StatisticsEntry } from '@/account/users/UsersStatistics'
import { createFieldAccessors } from '@/core/createFieldAccessors'
import { PasswordPersistingModeEnum } from '@/core/constants/account/PasswordPersistingModeEnum'
import { getLogger } from '@/core/logging/Logger'
import type { ActionStore } from '@/core/store'
import { requestOrThrow } from '@/data/requestOrThrow'
import type { HttpResponse } from '@/data/fetchResponse'
import { isRefusal } from '@/data/isRefusal'
import { ProfilePersistingInfo } from '@/session/ProfilePersistingInfo'
import { UserService } from '@/session/UserService'

interface UsersFilter {
  limit?: number
  /** From 0 on. */
  page?: number
  sortingCategory?: string
  sortingDirection?: string
  [filter: string]: unknown
}

interface FoundUsers {
  totalUsers?: number
  users?: ListedUser[]
}

interface State {
  /** As the server counts them. */
  usersAmountByFilters: number
  usersStatistics: StatisticsEntry[] | null
  sortingCategory: string
  sortingDirection: string
  guestUsersDateFilter: number
  activeUsersDateFilter: number
  totalUsersDateFilter: number
  retentionFilter: { minReadingTime: number; differentDaysAmount: number; daysAfterSignUp: number }
  usersList: ListedUser[]
  filterText: string
  filterData: UsersFilter
}

type Store = ActionStore<State, 'ManageUsersStore'>

interface SavedProfile {
  profile: ManagedUserProfile
  /** He gets a mail with the way to a new password. */
  isResetPassword?: boolean
}

/** Nothing when the profile is stored. */
type SaveOutcome = { emailAlredyIsUsed: boolean } | undefined

const { PASSWORD_GENERATE_AUTOMATICALLY, PASSWORD_WITHOUT_CHANGES } = PasswordPersistingModeEnum

const logger = getLogger('ManageUsersStore')
const { read, write } = createFieldAccessors<State>()

/** A failed request also holds what was sent: only its words may be logged. */
const describe = (error: unknown): string => (error instanceof Error ? error.message : 'no answer')

const ask = async <Data>(...request: Parameters<typeof requestOrThrow>): Promise<Data> =>
  (await requestOrThrow<Data>(...request)).data

const search = (store: Store): Promise<void> =>
  store.dispatch('ManageUsersStore/searchUsers', store.getters['ManageUsersStore/getFiltersWithSorting'])

async function persist(
  profile: ManagedUserProfile,
  profilePersistingInfo: ProfilePersistingInfo,
): Promise<SaveOutcome> {
  const { data } = await UserService.persistUserProfile({ profile, profilePersistingInfo })
  if (data?.emailAlredyIsUsed) return { emailAlredyIsUsed: data.emailAlredyIsUsed }
  if (isRefusal(data)) throw new Error(`The profile was not saved: ${data?.text ?? 'refused'}`)
  return undefined
}

/** Other people's accounts, for administrators. */
export const ManageUsersStore = {
  state: (): State => ({
    usersAmountByFilters: 0,
    usersStatistics: null,
    sortingCategory: 'registrationDate',
    sortingDirection: 'desc',
    guestUsersDateFilter: 30,
    activeUsersDateFilter: 30,
    totalUsersDateFilter: 30,
    retentionFilter: { minReadingTime: 1, differentDaysAmount: 7, daysAfterSignUp: 30 },
    usersList: [],
    filterText: '',
    filterData: { limit: 100 },
  }),
  getters: {
    getUsersAmountByFilters: read('usersAmountByFilters'),
    getUsersList: read('usersList'),
    getUsersStatistics: read('usersStatistics'),
    getFilterText: read('filterText'),
    getGuestUsersDateFilter: read('guestUsersDateFilter'),
    getActiveUsersDateFilter: read('activeUsersDateFilter'),
    getTotalUsersDateFilter: read('totalUsersDateFilter'),
    getRetentionFilter: read('retentionFilter'),
    getSortingCategory: read('sortingCategory'),
    getSortingDirection: read('sortingDirection'),
    getFilterData: read('filterData'),
    getFiltersWithSorting: ({ filterData, sortingCategory, sortingDirection }: State): UsersFilter => ({
      ...filterData,
      ...(sortingCategory && { sortingCategory, sortingDirection }),
    }),
    /** Made anew with each call: edits change the list only when they are stored. */
    getUserProfile:
      ({ usersList }: State) =>
      (userId?: string): ManagedUserProfile => {
        const user = usersList.find((listed) => userId && listed.userId === userId)
        return user ? createProfile(user) : createNewProfile()
      },
  },
  mutations: {
    setUsersAmountByFilters: write('usersAmountByFilters'),
    setFilterData: write('filterData'),
    setRetentionFilter: write('retentionFilter'),
    setGuestUsersDateFilter: write('guestUsersDateFilter'),
    setActiveUsersDateFilter: write('activeUsersDateFilter'),
    setTotalUsersDateFilter: write('totalUsersDateFilter'),
    setFilterText: write('filterText'),
    setSortingCategory: write('sortingCategory'),
    setSortingDirection: write('sortingDirection'),
    setUsersList(state: State, users: ListedUser[] = []): void {
      state.usersList = users
    },
    /** Whoever is listed already is replaced. */
    addUsersList(state: State, users: ListedUser[]): void {
      const added = new Set(users.map(({ userId }) => userId))
      state.usersList = [...state.usersList.filter(({ userId }) => !added.has(userId)), ...users]
    },
    setUsersStatistics(state: State, statistics: StatisticsEntry[]): void {
      state.usersStatistics = addMissingPlatforms(statistics)
    },
  },
  actions: {
    async searchUsers(store: Store, filter: UsersFilter): Promise<void> {
      try {
        const { totalUsers = 0, users = [] } = await ask<FoundUsers>(
          'get',
          'Users',
          'searchWithFilters',
          filter,
        )
        store.commit('ManageUsersStore/setUsersAmountByFilters', totalUsers)
        if (filter.page) store.commit('ManageUsersStore/addUsersList', users)
        else store.commit('ManageUsersStore/setUsersList', users)
      } catch (error) {
        logger.error(`The users could not be listed: ${describe(error)}`)
      }
    },
    async collectUsersStatistics(store: Store): Promise<void> {
      const { totalUsersDateFilter, activeUsersDateFilter, guestUsersDateFilter, retentionFilter } =
        store.state
      try {
        const filters = { totalUsersDateFilter, activeUsersDateFilter, guestUsersDateFilter, retentionFilter }
        const statistics = await ask<StatisticsEntry[]>('get', 'Users', 'collectUsersStatistics', filters)
        store.commit('ManageUsersStore/setUsersStatistics', statistics)
      } catch (error) {
        logger.error(`The statistics could not be collected: ${describe(error)}`)
      }
    },
    async generateActivityReport(_store: Store, filters: object): Promise<unknown> {
      try {
        return await ask('post', 'UserActivityReport', 'gatherUserActivityReport', { filters })
      } catch (error) {
        logger.warn(`Error while gathering user activity report: ${describe(error)}`)
        return undefined
      }
    },
    async getUserByEmail(
      _store: Store,
      { email }: { email: string },
    ): Promise<HttpResponse<ListedUser> | undefined> {
      try {
        return await requestOrThrow<ListedUser>('get', 'Users', 'email', { email })
      } catch (error) {
        logger.error(`The user could not be found: ${describe(error)}`)
        return undefined
      }
    },

    /** Rejects when the profile is not stored. */
    persistUserProfile: (store: Store, saved: SavedProfile): Promise<SaveOutcome> =>
      saved.profile.id
        ? store.dispatch('ManageUsersStore/persistExistingUserProfile', saved)
        : store.dispatch('ManageUsersStore/persistNewUserProfile', saved),
    async persistNewUserProfile(store: Store, { profile }: SavedProfile): Promise<SaveOutcome> {
      const info = new ProfilePersistingInfo(true)
        .setPasswordPersistingMode(PASSWORD_GENERATE_AUTOMATICALLY)
        .setChangeEmail(true)
      const outcome = await persist(profile, info)
      if (!outcome) await search(store)
      return outcome
    },
    /** What the user himself has changed since he was listed stays. A picture that is replaced is deleted. */
    async persistExistingUserProfile(
      store: Store,
      { profile, isResetPassword }: SavedProfile,
    ): Promise<SaveOutcome> {
      const mode = isResetPassword ? PASSWORD_GENERATE_AUTOMATICALLY : PASSWORD_WITHOUT_CHANGES
      const listed = store.getters['ManageUsersStore/getUserProfile'](profile.id)
      const changes = pickBy(profile, (value, field) => !isEqual(value, listed[field]))
      const { userProfileInfo } = await UserService.getUserProfileById(profile.id ?? '')
      if (!userProfileInfo) throw new Error('The server gives no profile')
      const current = createProfile(userProfileInfo)
      const changed = { ...current, ...changes }
      await persist(changed, new ProfilePersistingInfo().setPasswordPersistingMode(mode))
      const { fileHash } = current.photo
      if (fileHash && fileHash !== changed.photo.fileHash) {
        await store.dispatch('UserStore/deleteAttachment', { fileHash })
      }
      await search(store)
      return undefined
    },
  },
}

declare module '@/core/store' {
  interface LateStoreModules {
    ManageUsersStore: typeof ManageUsersStore
  }
}
