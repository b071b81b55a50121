import { orderBy } from 'es-toolkit'
import { asText } from '../rest/fields'
import type { Account, SampleState } from '../state/SampleState'
import { toUserDetails, type UserRecord } from './createSession'

const day = 86_400_000

/** What administrators see of others; the way to their documents is nobody else's. */
export type UserForAdministrator = Omit<UserRecord, 'sync'> & { activeSessionsAmount: number }

export const toUserForAdministrator = (
  { sessions }: SampleState,
  account: Account,
): UserForAdministrator => ({
  ...toUserDetails(account),
  activeSessionsAmount: sessions.filter(({ userId }) => userId === account.id).length,
})

const isRegistered = ({ active }: Account): boolean => active === 'Approved'

/** Guests are not among them. */
export function listUsers(state: SampleState, filter: Record<string, unknown>) {
  const term = asText(filter.filterText).toLowerCase()
  const found = state.accounts
    .filter(isRegistered)
    .filter(({ name, email }) => `${name} ${email}`.toLowerCase().includes(term))
  const category = filter.sortingCategory === 'name' || filter.sortingCategory === 'email'
  const field = category ? (filter.sortingCategory as 'name' | 'email') : 'registeredAt'
  const sorted = orderBy(found, [field], [filter.sortingDirection === 'asc' ? 'asc' : 'desc'])
  const limit = Number(filter.limit) || found.length
  const start = (Number(filter.page) || 0) * limit
  const users = sorted.slice(start, start + limit)
  return { totalUsers: found.length, users: users.map((user) => toUserForAdministrator(state, user)) }
}

/** How many people there are, and how many of them are new in as many days as the filters say. */
export function collectUserStatistics({ accounts }: SampleState, filters: Record<string, unknown>): object[] {
  const count = (people: Account[], days: unknown) => ({
    value: people.length,
    delta: people.filter(({ registeredAt }) => registeredAt > Date.now() - Number(days) * day).length,
  })
  const users = accounts.filter(isRegistered)
  const platforms = users.flatMap(({ providers }) => (providers.length ? providers : ['email']))
  const usersOf = (platform: string) =>
    users.filter(({ providers }) => (platform === 'email' ? !providers.length : providers.includes(platform)))
  return [
    {
      name: 'users',
      ...count(users, filters.totalUsersDateFilter),
      platforms: [...new Set(platforms)].map((platform) => ({
        _id: platform,
        ...count(usersOf(platform), filters.totalUsersDateFilter),
      })),
    },
    {
      name: 'guests',
      ...count(
        accounts.filter((account) => !isRegistered(account)),
        filters.guestUsersDateFilter,
      ),
    },
  ]
}
