import { session, type Controller } from '../rest/Controller'
import { textOf } from '../rest/fields'

const listOf = (value: unknown, type: 'string' | 'number'): unknown[] =>
  Array.isArray(value) ? value.filter((entry) => typeof entry === type).slice(0, 10) : []

/** What readers tell of themselves. */
export const UserSegmentationData: Controller = {
  path: 'rest/userSegmentationData',
  actions: {
    'GET getUserSegmentationData': session(({ user }) => user.about ?? {}),

    'POST saveUserSegmentationData': session(({ data, user }) => {
      user.about = {
        roles: listOf(data.roles, 'string') as string[],
        ageRange: listOf(data.ageRange, 'number') as number[],
        language: textOf(data.language).slice(0, 2),
      }
      return user.about
    }),
  },
}
