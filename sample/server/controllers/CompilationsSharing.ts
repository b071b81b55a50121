import { computeAudioDuration } from '@/compilations/items/itemAlignment'
import type { CompilationDocument, CompilationItemDocument } from '@/data/documents/UserDocuments'
import { findDefaultCompilations } from '../documents/findDefaultCompilations'
import { createDocumentContext } from '../documents/createDocumentContext'
import { type Controller, createRefusal, requireSession } from '../rest/Controller'
import { asText } from '../rest/fields'
import type { Services } from '../Services'
import { getTonePath } from '../sharing/handleSharedRequests'
import { parseSharedCopy } from '../sharing/parseSharedCopy'
import { saveSharedCopy, type SharedCopy, withdrawSharedCopies } from '../sharing/sharedCopies'

type NarratedItem = Parameters<typeof computeAudioDuration>[0][number]

const COMPILATION_ID = /^compilation-[\w-]+$/
const MEGABYTE = 1024 * 1024

/**
 * Builds the shared copy from the compilation that the user has sent. If it is a default compilation of another user,
 * the version that its owner has saved is used instead.
 */
async function buildSharedCopy(sent: SharedCopy, userId: string, services: Services): Promise<SharedCopy> {
  const defaults = await findDefaultCompilations(services)
  const match = defaults.find(({ compilation }) => compilation._id === sent._id)
  if (!match || match.ownerId === userId) return { ...sent, authorId: userId }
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
        const sent = parseSharedCopy(data) as SharedCopy
        if (!COMPILATION_ID.test(sent._id) || !Array.isArray(data.items)) {
          return createRefusal('This is not a valid compilation.')
        }
        const shared = await buildSharedCopy(sent, user.id, services)
        // An imported compilation has the field `isShared`, and keeps the id of its author.
        const isImported = sent.isShared === true && sent.authorId !== shared.authorId
        const isReadable = await saveSharedCopy(services.documents, shared, {
          isImported,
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
      await withdrawSharedCopies(documents, user.id, id)
      return {}
    }),
    /** Returns the URL of audio that is as long as the narration of the compilation, but contains only tones. */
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
