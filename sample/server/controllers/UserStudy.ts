import { type Controller, requireSession } from '../rest/Controller'
import { asText } from '../rest/fields'

/** The user's latest reading position in a book, from any device. */
export const UserStudy: Controller = {
  path: 'rest/userstudy',
  actions: {
    'GET userReadingPosition': requireSession(async ({ user, data }, { documents }) => {
      const credentials = await documents.getSyncCredentials(user.id)
      const id = `bookprogress-${asText(data.publicationId)}_${credentials.user}`
      const database = documents.getDatabase(`user_${credentials.user}_rw`)
      return database.get(id).catch(() => ({}))
    }),
  },
}
