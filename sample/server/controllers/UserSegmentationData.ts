import { requireSession, type Controller } from '../rest/Controller'
import { asText } from '../rest/fields'
import { parsers, type Parser } from '../rest/parsers'

const parseShortList = <Value>(parseItem: Parser<Value>, value: unknown): Value[] =>
  (parsers.list(parseItem)(value) ?? []).slice(0, 10)

/** The roles, age range and language that users have entered about themselves. */
export const UserSegmentationData: Controller = {
  path: 'rest/userSegmentationData',
  actions: {
    'GET getUserSegmentationData': requireSession(({ user }) => user.about ?? {}),

    'POST saveUserSegmentationData': requireSession(({ data, user }) => {
      user.about = {
        roles: parseShortList(parsers.shortText, data.roles),
        ageRange: parseShortList(parsers.number, data.ageRange),
        language: asText(data.language).slice(0, 2),
      }
      return user.about
    }),
  },
}
