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

type NarratedItem = Parameters<typeof computeAudioDuration>[0][number]

const COMPILATION_ID = /^compilation-[\w-]+$/
const MEGABYTE = 1024 * 1024

/**
 * Returns the compilation that is published, with its author. For a default compilation that belongs to somebody else,
 * this is the version of its owner, not what the user has sent.
 */
async function resolveAuthor(
  shared: SharedCompilation,
  userId: string,
  services: Services,
): Promise<SharedCompilation> {
  const defaults = await findDefaultCompilations(services)
  const match = defaults.find(({ compilation }) => compilation._id === shared._id)
  if (!match || match.ownerId === userId) return { ...shared, authorId: userId }
  const { ownerId, context, compilation } = match
  const items = await context.userRW.getByKeys<CompilationItemDocument>(compilation.items)
  return { ...compilation, items, authorId: ownerId }
}

/** Sharing compilations with other people. */
export const CompilationsSharing: Controller = {
  path: 'rest/compilationsSharing',
  actions: {
    'POST persistForSharing': {
      ...requireSession(async ({ data, user, origin }, services) => {
        const sent = parseSharedCompilation(data) as SharedCompilation
        if (!COMPILATION_ID.test(sent._id) || !Array.isArray(data.items)) {
          return createRefusal('This is not a valid compilation.')
        }
        const shared = await resolveAuthor(sent, user.id, services)
        const isCopied = sent.isShared === true && sent.authorId !== shared.authorId
        const isReadable = await saveSharedCompilation(services.documents, shared, {
          isCopied,
          isRefresh: data.isRefresh === true,
        })
        if (!isReadable) return { ...createRefusal('This compilation is not shared.'), isWithdrawn: true }
        return { url: `${origin}/server/shared/${shared._id}/` }
      }),
      maxBytes: 16 * MEGABYTE,
    },
    'POST withdraw': requireSession(async ({ data, user }, { documents }) => {
      const id = asText(data.compilationId)
      if (!COMPILATION_ID.test(id)) return createRefusal('This is not a valid compilation.')
      await withdrawSharedCompilations(documents, user.id, id)
      return {}
    }),
    'GET generateAudio/*': requireSession(async ({ pathParameter, user, origin }, { documents }) => {
      const { userRW } = await createDocumentContext(documents, user.id)
      try {
        const { items } = await userRW.get<CompilationDocument>(pathParameter)
        const storedItems = await userRW.getByKeys<CompilationItemDocument>(items)
        const narratedItems = storedItems.filter(({ alignment }) => alignment) as unknown as NarratedItem[]
        return { url: origin + getTonePath(computeAudioDuration(narratedItems)) }
      } catch {
        return createRefusal('This compilation was not found.')
      }
    }),
  },
}
