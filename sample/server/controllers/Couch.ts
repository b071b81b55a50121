import { requireSession, type Action, type Controller } from '../rest/Controller'

/** Whether the document is a compilation or one of its items. */
const isCompilation = (id: string): boolean => /^(compilation|compitem)-/.test(id)

/** Sends many of the user's documents at once, for the first start on a device. */
const sendDocuments = (isIncluded: (id: string) => boolean): Action =>
  requireSession(async ({ user }, { documents }) => {
    const { user: owner } = await documents.getSyncCredentials(user.id)
    const { rows } = await documents.getDatabase(`user_${owner}_rw`).allDocs({ include_docs: true })
    return rows.filter(({ id }) => isIncluded(id)).map(({ doc }) => ({ doc }))
  })

export const Couch: Controller = {
  path: 'rest/couch',
  actions: {
    'GET getInitDump': sendDocuments((id) => !isCompilation(id)),
    'GET getInitPublicationsDump': sendDocuments(isCompilation),
  },
}
