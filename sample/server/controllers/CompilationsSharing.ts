import { type Controller, refusal, session } from '../rest/Controller'
import { keepShared, type SharedCompilation } from '../sharing/sharedCompilations'

const SHARE_ID = /^compilation-[\w-]+$/
const megabyte = 1024 * 1024

/** What readers let others read. */
export const CompilationsSharing: Controller = {
  path: 'rest/compilationsSharing',
  actions: {
    'POST persistForSharing': {
      ...session(async ({ data, user, origin }, { documents }) => {
        const shared = data as unknown as SharedCompilation
        if (!SHARE_ID.test(String(shared._id)) || !Array.isArray(shared.items)) {
          return refusal('This is no compilation.')
        }
        await keepShared(documents, { ...shared, authorId: user.id })
        return { url: `${origin}/server/shared/${shared._id}/` }
      }),
      maxBytes: 16 * megabyte,
    },
  },
}
