import { session, type Controller } from '../rest/Controller'
import { textOf } from '../rest/fields'
import { form, type Form } from '../rest/form'

const listOf = <Value>(entry: Form<Value>, value: unknown): Value[] =>
  (form.list(entry)(value) ?? []).slice(0, 10)

/** What readers tell of themselves. */
export const UserSegmentationData: Controller = {
  path: 'rest/userSegmentationData',
  actions: {
    'GET getUserSegmentationData': session(({ user }) => user.about ?? {}),

    'POST saveUserSegmentationData': session(({ data, user }) => {
      user.about = {
        roles: listOf(form.short, data.roles),
        ageRange: listOf(form.number, data.ageRange),
        language: textOf(data.language).slice(0, 2),
      }
      return user.about
    }),
  },
}
