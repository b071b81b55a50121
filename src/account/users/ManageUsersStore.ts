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
  /** The first page has the number 0. */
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
  /** The number of users on the server that match the filters. */
  usersAmountByFilters: number
  usersStatistics: StatisticsEntry[] | null
  sortingCategory: string
  sortingDirection: string
  // The periods of the statistics about guests, active users and all users, in days
  guestUsersDateFilter: number
  activeUsersDateFilter: number
  totalUsersDateFilter: number
  /**
   * Which new users count as retained: those who read for at least `minReadingTime` minutes on `differentDaysAmount`
   * days in the first `daysAfterSignUp` days.
   */
  retentionFilter: { minReadingTime: number; differentDaysAmount: number; daysAfterSignUp: number }
  usersList: ListedUser[]
  filterText: string
  filterData: UsersFilter
}

type Store = ActionStore<State, 'ManageUsersStore'>

interface SaveRequest {
  profile: ManagedUserProfile
  /** True if the password becomes invalid and the user gets an email with a link for choosing a new one. */
  isResetPassword?: boolean
}

/** Undefined if the profile was saved. The misspelt field has the name that the server sends. */
type SaveOutcome = { emailAlredyIsUsed: boolean } | undefined

const { PASSWORD_GENERATE_AUTOMATICALLY, PASSWORD_WITHOUT_CHANGES } = PasswordPersistingModeEnum

const logger = getLogger('ManageUsersStore')
const { read, write } = createFieldAccessors<State>()

/** Returns what may be logged. The whole error of a failed request also contains the user data that was sent. */
const getErrorMessage = (error: unknown): string => (error instanceof Error ? error.message : 'unknown error')

/** Returns the data of a response. Rejects if the request has failed or was refused. */
const requestData = async <Data>(...request: Parameters<typeof requestOrThrow>): Promise<Data> =>
  (await requestOrThrow<Data>(...request)).data

const reloadUsersList = (store: Store): Promise<void> =>
  store.dispatch('ManageUsersStore/searchUsers', store.getters['ManageUsersStore/getFiltersWithSorting'])

/**
 * If another account already uses the email address, the returned outcome says so. Rejects if the server refuses the
 * profile for any other reason.
 */
async function saveProfile(
  profile: ManagedUserProfile,
  profilePersistingInfo: ProfilePersistingInfo,
): Promise<SaveOutcome> {
  const { data } = await UserService.persistUserProfile({ profile, profilePersistingInfo })
  if (data?.emailAlredyIsUsed) return { emailAlredyIsUsed: data.emailAlredyIsUsed }
  if (isRefusal(data)) throw new Error(`The profile was not saved: ${data?.text ?? 'refused'}`)
  return undefined
}

/**
 * The list of all users, their statistics and the editing of their profiles, for administrators. Only `ProfilePopup`
 * uses this module: no page shows the list or the statistics yet. The signed-in user is in `UserStore`.
 */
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
    /** Returns a copy, so that edits do not change the list. If the list has no such user, the profile is empty. */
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
    /** Adds users at the end of the list. Those that the list already contains are replaced. */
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
        const { totalUsers = 0, users = [] } = await requestData<FoundUsers>(
          'get',
          'Users',
          'searchWithFilters',
          filter,
        )
        store.commit('ManageUsersStore/setUsersAmountByFilters', totalUsers)
        if (filter.page) store.commit('ManageUsersStore/addUsersList', users)
        else store.commit('ManageUsersStore/setUsersList', users)
      } catch (error) {
        logger.error(`The users could not be loaded: ${getErrorMessage(error)}`)
      }
    },
    async collectUsersStatistics(store: Store): Promise<void> {
      const { totalUsersDateFilter, activeUsersDateFilter, guestUsersDateFilter, retentionFilter } =
        store.state
      try {
        const filters = { totalUsersDateFilter, activeUsersDateFilter, guestUsersDateFilter, retentionFilter }
        const statistics = await requestData<StatisticsEntry[]>(
          'get',
          'Users',
          'collectUsersStatistics',
          filters,
        )
        store.commit('ManageUsersStore/setUsersStatistics', statistics)
      } catch (error) {
        logger.error(`The statistics could not be loaded: ${getErrorMessage(error)}`)
      }
    },
    async generateActivityReport(_store: Store, filters: object): Promise<unknown> {
      try {
        return await requestData('post', 'UserActivityReport', 'gatherUserActivityReport', { filters })
      } catch (error) {
        logger.warn(`Error while gathering user activity report: ${getErrorMessage(error)}`)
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
        logger.error(`The user could not be loaded: ${getErrorMessage(error)}`)
        return undefined
      }
    },

    /**
     * Saves the profile of a new or an existing user. If another user has the email address of a new one, resolves with
     * `emailAlredyIsUsed`. After any other failure, rejects.
     */
    persistUserProfile: (store: Store, request: SaveRequest): Promise<SaveOutcome> =>
      request.profile.id
        ? store.dispatch('ManageUsersStore/persistExistingUserProfile', request)
        : store.dispatch('ManageUsersStore/persistNewUserProfile', request),
    async persistNewUserProfile(store: Store, { profile }: SaveRequest): Promise<SaveOutcome> {
      const isNewUser = true
      const info = new ProfilePersistingInfo(isNewUser)
        .setPasswordPersistingMode(PASSWORD_GENERATE_AUTOMATICALLY)
        .setChangeEmail(true)
      const outcome = await saveProfile(profile, info)
      if (!outcome) await reloadUsersList(store)
      return outcome
    },
    /**
     * Saves the fields that the administrator has changed. For the others, the latest values are loaded first, because
     * the user can have changed them in the meantime. A photo that was replaced is deleted. Always returns undefined,
     * because the email address of an existing user cannot be changed, so no other user can have it.
     */
    async persistExistingUserProfile(
      store: Store,
      { profile, isResetPassword }: SaveRequest,
    ): Promise<SaveOutcome> {
      const mode = isResetPassword ? PASSWORD_GENERATE_AUTOMATICALLY : PASSWORD_WITHOUT_CHANGES
      const listedProfile = store.getters['ManageUsersStore/getUserProfile'](profile.id)
      const changes = pickBy(profile, (value, field) => !isEqual(value, listedProfile[field]))
      const { userProfileInfo } = await UserService.getUserProfileById(profile.id ?? '')
      if (!userProfileInfo) throw new Error('The server has sent no profile')
      const latestProfile = createProfile(userProfileInfo)
      const changedProfile = { ...latestProfile, ...changes }
      await saveProfile(changedProfile, new ProfilePersistingInfo().setPasswordPersistingMode(mode))
      const { fileHash } = latestProfile.photo
      if (fileHash && fileHash !== changedProfile.photo.fileHash) {
        await store.dispatch('UserStore/deleteAttachment', { fileHash })
      }
      await reloadUsersList(store)
      return undefined
    },
  },
}

declare module '@/core/store' {
  interface LateStoreModules {
    ManageUsersStore: typeof ManageUsersStore
  }
}
