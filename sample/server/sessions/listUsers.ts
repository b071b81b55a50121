import { orderBy } from 'es-toolkit'
import { paginate } from '../records/filterAndSort'
import { asText } from '../rest/fields'
import type { Account, SampleState } from '../state/SampleState'
import { toUserDetails, type UserRecord } from './createSession'
import { isRegisteredUser } from './findAccount'

const DAY = 86_400_000

/** What administrators may see of other users: everything except the access to their documents. */
export type UserForAdministrator = Omit<UserRecord, 'sync'> & { activeSessionsAmount: number }

export const toUserForAdministrator = (
  { sessions }: SampleState,
  account: Account,
): UserForAdministrator => ({
  ...toUserDetails(account),
  activeSessionsAmount: sessions.filter(({ userId }) => userId === account.id).length,
})

/** Returns a page of the registered users who match the search text. */
export function listUsers(state: SampleState, filters: Record<string, unknown>) {
  const { sortingCategory, sortingDirection } = filters
  const searchText = asText(filters.filterText).toLowerCase()
  const matches = state.accounts
    .filter(isRegisteredUser)
    .filter(({ name, email }) => `${name} ${email}`.toLowerCase().includes(searchText))
  const sortField =
    sortingCategory === 'name' || sortingCategory === 'email' ? sortingCategory : 'registeredAt'
  const sorted = orderBy(matches, [sortField], [sortingDirection === 'asc' ? 'asc' : 'desc'])
  const users = paginate(sorted, filters).map((user) => toUserForAdministrator(state, user))
  return { totalUsers: matches.length, users }
}

/**
 * Counts the registered users, the users of each sign-in provider ("platform"), and the guests. `value` is the total.
 * `delta` is the number of new accounts. The filters contain the number of days for which an account is new.
 */
export function collectUserStatistics({ accounts }: SampleState, filters: Record<string, unknown>): object[] {
  const countUsers = (counted: Account[], days: unknown) => ({
    value: counted.length,
    delta: counted.filter(({ registeredAt }) => registeredAt > Date.now() - Number(days) * DAY).length,
  })
  const users = accounts.filter(isRegisteredUser)
  const guests = accounts.filter((account) => !isRegisteredUser(account))
  // A user who has never used a sign-in provider signs in with an email address.
  const platforms = users.flatMap(({ providers }) => (providers.length ? providers : ['email']))
  const listUsersOfPlatform = (platform: string) =>
    users.filter(({ providers }) => (platform === 'email' ? !providers.length : providers.includes(platform)))
  return [
    {
      name: 'users',
      ...countUsers(users, filters.totalUsersDateFilter),
      platforms: [...new Set(platforms)].map((platform) => ({
        _id: platform,
        ...countUsers(listUsersOfPlatform(platform), filters.totalUsersDateFilter),
      })),
    },
    { name: 'guests', ...countUsers(guests, filters.guestUsersDateFilter) },
  ]
}
