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

/** Counts users and guests. `delta` is the number of those who came within the days that the filters contain. */
export function collectUserStatistics({ accounts }: SampleState, filters: Record<string, unknown>): object[] {
  const count = (counted: Account[], days: unknown) => ({
    value: counted.length,
    delta: counted.filter(({ registeredAt }) => registeredAt > Date.now() - Number(days) * DAY).length,
  })
  const users = accounts.filter(isRegistered)
  const guests = accounts.filter((account) => !isRegistered(account))
  const platforms = users.flatMap(({ providers }) => (providers.length ? providers : ['email']))
  const listUsersOf = (platform: string) =>
    users.filter(({ providers }) => (platform === 'email' ? !providers.length : providers.includes(platform)))
  return [
    {
      name: 'users',
      ...count(users, filters.totalUsersDateFilter),
      platforms: [...new Set(platforms)].map((platform) => ({
        _id: platform,
        ...count(listUsersOf(platform), filters.totalUsersDateFilter),
      })),
    },
    { name: 'guests', ...count(guests, filters.guestUsersDateFilter) },
  ]
}
