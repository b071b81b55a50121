import { requireSession, type Controller } from '../rest/Controller'
import { asText } from '../rest/fields'
import { parsers, type Parser } from '../rest/parsers'

const listOf = <Value>(entry: Parser<Value>, value: unknown): Value[] =>
  (parsers.list(entry)(value) ?? []).slice(0, 10)

/** What readers tell of themselves. */
export const UserSegmentationData: Controller = {
  path: 'rest/userSegmentationData',
  actions: {
    'GET getUserSegmentationData': requireSession(({ user }) => user.about ?? {}),

    'POST saveUserSegmentationData': requireSession(({ data, user }) => {
      user.about = {
        roles: listOf(parsers.shortText, data.roles),
        ageRange: listOf(parsers.number, data.ageRange),
        language: asText(data.language).slice(0, 2),
      }
      return user.about
    }),
  },
}
