import { toCsv } from '../records/toCsv'
import { administrator, type Controller } from '../rest/Controller'
import { recordOf } from '../rest/fields'
import { listUsers } from '../sessions/listUsers'

export const UserActivityReport: Controller = {
  path: 'rest/userActivityReport',
  actions: {
    'POST gatherUserActivityReport': administrator(({ data }, { state }) => {
      const { users } = listUsers(state, { ...recordOf(data.filters), limit: 0 })
      return toCsv([
        ['Name', 'E-mail', 'Registered'],
        ...users.map(({ name, email, registeredAt }) => [name, email, new Date(registeredAt).toISOString()]),
      ])
    }),
  },
}
