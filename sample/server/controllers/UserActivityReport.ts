import { toCsv } from '../records/toCsv'
import { requireAdministrator, type Controller } from '../rest/Controller'
import { asRecord } from '../rest/fields'
import { listUsers } from '../sessions/listUsers'

/** The list of users that administrators can download. */
export const UserActivityReport: Controller = {
  path: 'rest/userActivityReport',
  actions: {
    'POST gatherUserActivityReport': requireAdministrator(({ data }, { state }) => {
      // A limit of 0 means that all users are returned.
      const { users } = listUsers(state, { ...asRecord(data.filters), limit: 0 })
      return toCsv([
        ['Name', 'Email', 'Registered'],
        ...users.map(({ name, email, registeredAt }) => [name, email, new Date(registeredAt).toISOString()]),
      ])
    }),
  },
}
