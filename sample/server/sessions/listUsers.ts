import { orderBy } from 'es-toolkit'
import { asText } from '../rest/fields'
import type { Account, SampleState } from '../state/SampleState'
import { toUserDetails, type UserRecord } from './createSession'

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

const isRegistered = ({ active }: Account): boolean => active === 'Approved'

/** Returns a page of the registered users who match the search text. */
export function listUsers(state: SampleState, filters: Record<string, unknown>) {
  const { sortingCategory, sortingDirection } = filters
  const searchText = asText(filters.filterText).toLowerCase()
  const matches = state.accounts
    .filter(isRegistered)
    .filter(({ name, email }) => `${name} ${email}`.toLowerCase().includes(searchText))
  const sortField =
    sortingCategory === 'name' || sortingCategory === 'email' ? sortingCategory : 'registeredAt'
  const sorted = orderBy(matches, [sortField], [sortingDirection === 'asc' ? 'asc' : 'desc'])
  const pageSize = Number(filters.limit) || matches.length
  const start = (Number(filters.page) || 0) * pageSize
  const users = sorted.slice(start, start + pageSize)
  return { totalUsers: matches.length, users: users.map((user) => toUserForAdministrator(state, user)) }
}

/**
 * Counts registered users and guests. `value` is the number of all of them, and `delta` the number of those who are
 * new: the filters contain the number of days for which they count as new.
 */
export function collectUserStatistics({ accounts }: SampleState, filters: Record<string, unknown>): object[] {
  const countUsers = (counted: Account[], days: unknown) => ({
    value: counted.length,
    delta: counted.filter(({ registeredAt }) => registeredAt > Date.now() - Number(days) * DAY).length,
  })
  const users = accounts.filter(isRegistered)
  const guests = accounts.filter((account) => !isRegistered(account))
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
