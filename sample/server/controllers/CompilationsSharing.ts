import { computeAudioDuration } from '@/compilations/items/itemAlignment'
import type { CompilationDocument, CompilationItemDocument } from '@/data/documents/UserDocuments'
import { openPlace } from '../documents/openPlace'
import { type Controller, refusal, session } from '../rest/Controller'
import { soundAddress } from '../sharing/answerShared'
import { keepShared, type SharedCompilation } from '../sharing/sharedCompilations'

type SpokenItem = Parameters<typeof computeAudioDuration>[0][number]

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
    'GET generateAudio/*': session(async ({ pathValue, user, origin }, { documents }) => {
      const { userRW } = await openPlace(documents, user.id)
      try {
        const { items } = await userRW.get<CompilationDocument>(pathValue)
        const stored = await userRW.getByKeys<CompilationItemDocument>(items)
        const spoken = stored.filter(({ alignment }) => alignment) as unknown as SpokenItem[]
        return { url: origin + soundAddress(computeAudioDuration(spoken)) }
      } catch {
        return refusal('There is no such compilation.')
      }
    }),
  },
}
