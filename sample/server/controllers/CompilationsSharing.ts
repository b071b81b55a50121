import { computeAudioDuration } from '@/compilations/items/itemAlignment'
import type { CompilationDocument, CompilationItemDocument } from '@/data/documents/UserDocuments'
import { findDefaultCompilations } from '../documents/findDefaultCompilations'
import { createDocumentContext } from '../documents/createDocumentContext'
import { type Controller, createRefusal, requireSession } from '../rest/Controller'
import { asText } from '../rest/fields'
import type { Services } from '../Services'
import { getTonePath } from '../sharing/handleSharedRequests'
import { parseSharedCompilation } from '../sharing/parseSharedCompilation'
import {
  saveSharedCompilation,
  type SharedCompilation,
  withdrawSharedCompilations,
} from '../sharing/sharedCompilations'

type SpokenItem = Parameters<typeof computeAudioDuration>[0][number]

const SHARE_ID = /^compilation-[\w-]+$/
const megabyte = 1024 * 1024

/** What the library shows to everybody is shared as its owner has it, whoever asks. */
async function readOwned(
  shared: SharedCompilation,
  userId: string,
  services: Services,
): Promise<SharedCompilation> {
  const defaults = await findDefaultCompilations(services)
  const shown = defaults.find(({ compilation }) => compilation._id === shared._id)
  if (!shown || shown.ownerId === userId) return { ...shared, authorId: userId }
  const { ownerId, context, compilation } = shown
  const items = await context.userRW.getByKeys<CompilationItemDocument>(compilation.items)
  return { ...compilation, items, authorId: ownerId }
}

/** What readers let others read. */
export const CompilationsSharing: Controller = {
  path: 'rest/compilationsSharing',
  actions: {
    'POST persistForSharing': {
      ...requireSession(async ({ data, user, origin }, services) => {
        const shared = parseSharedCompilation(data) as SharedCompilation
        if (!SHARE_ID.test(shared._id) || !Array.isArray(data.items)) {
          return createRefusal('This is not a compilation.')
        }
        const owned = await readOwned(shared, user.id, services)
        const isTakenOver = shared.isShared === true && shared.authorId !== owned.authorId
        const isReadable = await saveSharedCompilation(services.documents, owned, {
          isTakenOver,
          isRefresh: data.isRefresh === true,
        })
        if (!isReadable) return { ...createRefusal('This compilation is not shared.'), isWithdrawn: true }
        return { url: `${origin}/server/shared/${shared._id}/` }
      }),
      maxBytes: 16 * megabyte,
    },
    'POST withdraw': requireSession(async ({ data, user }, { documents }) => {
      const id = asText(data.compilationId)
      if (!SHARE_ID.test(id)) return createRefusal('This is not a compilation.')
      await withdrawSharedCompilations(documents, user.id, id)
      return {}
    }),
    'GET generateAudio/*': requireSession(
      async ({ pathParameter: pathValue, user, origin }, { documents }) => {
        const { userRW } = await createDocumentContext(documents, user.id)
        try {
          const { items } = await userRW.get<CompilationDocument>(pathValue)
          const stored = await userRW.getByKeys<CompilationItemDocument>(items)
          const spoken = stored.filter(({ alignment }) => alignment) as unknown as SpokenItem[]
          return { url: origin + getTonePath(computeAudioDuration(spoken)) }
        } catch {
          return createRefusal('This compilation was not found.')
        }
      },
    ),
  },
}
