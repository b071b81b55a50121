import { requireSession, type Action, type Controller } from '../rest/Controller'

const isCompilationOrItem = (id: string): boolean => /^(compilation|compitem)-/.test(id)

/** Creates an action that returns some of the user's documents. `isIncluded` decides by their ids. */
const createDumpAction = (isIncluded: (id: string) => boolean): Action =>
  requireSession(async ({ user }, { documents }) => {
    const credentials = await documents.getSyncCredentials(user.id)
    const { rows } = await documents
      .getDatabase(`user_${credentials.user}_rw`)
      .allDocs({ include_docs: true })
    return rows.filter(({ id }) => isIncluded(id)).map(({ doc }) => ({ doc }))
  })

/** Sends all documents of a user to a new device, which has none yet. */
export const Couch: Controller = {
  path: 'rest/couch',
  actions: {
    'GET getInitDump': createDumpAction((id) => !isCompilationOrItem(id)),
    /** Despite its name, returns compilations and their items. */
    'GET getInitPublicationsDump': createDumpAction(isCompilationOrItem),
  },
}
