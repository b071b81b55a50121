import { requireSession, type Action, type Controller } from '../rest/Controller'

const isCompilation = (id: string): boolean => /^(compilation|compitem)-/.test(id)

/** The user's documents as they are stored: a new device begins with them. */
const dump = (isWanted: (id: string) => boolean): Action =>
  requireSession(async ({ user }, { documents }) => {
    const { user: owner } = await documents.getSyncCredentials(user.id)
    const { rows } = await documents.getDatabase(`user_${owner}_rw`).allDocs({ include_docs: true })
    return rows.filter(({ id }) => isWanted(id)).map(({ doc }) => ({ doc }))
  })

export const Couch: Controller = {
  path: 'rest/couch',
  actions: {
    'GET getInitDump': dump((id) => !isCompilation(id)),
    'GET getInitPublicationsDump': dump(isCompilation),
  },
}
