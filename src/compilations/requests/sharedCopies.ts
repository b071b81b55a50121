import { omit } from 'es-toolkit'
import { getLogger } from '@/core/logging/Logger'
import type { CompilationItemDocument } from '@/data/documents/UserDocuments'
import { isRefusal } from '@/data/isRefusal'
import { readCompilation, readCompilationItems } from '@/data/readCompilation'
import { RestClient } from '@/data/RestClient'
import { OnlineStatusMonitor } from '@/platform/OnlineStatusMonitor'

const logger = getLogger('CompilationsStore')

/** Changed while the server could not be reached. */
const outdated = new Set<string>()

/** Of old excerpts it may hold somebody's session. */
const withPlainSound = (item: CompilationItemDocument): CompilationItemDocument =>
  typeof item.audio === 'string' ? { ...item, audio: item.audio.replace(/[?#].*$/, '') } : item

/** What others read at the link. It is made of what is stored, whatever is open here. */
export const sharedCopies = {
  /** Gives the address of the copy. */
  async persist(compilationId: string): Promise<string> {
    const compilation = await readCompilation(compilationId)
    const items = await readCompilationItems(compilation.items)
    const copy = { ...omit(compilation, ['_rev']), items: items.map(withPlainSound) }
    const { data } = await RestClient.restRequest<{ url?: string } | null>(
      'post',
      'CompilationsSharing',
      'persistForSharing',
      copy,
    )
    if (isRefusal(data) || !data?.url) throw new Error(`${compilationId} was not shared`)
    return data.url
  },

  /** A compilation that was never shared stays private. Never fails: the change itself is stored already. */
  async refresh(compilationId: string): Promise<void> {
    try {
      const { sharingUrl } = await readCompilation(compilationId)
      if (sharingUrl) await sharedCopies.persist(compilationId)
      outdated.delete(compilationId)
    } catch (error) {
      outdated.add(compilationId)
      logger.warn(`The shared copy of ${compilationId} is behind: ${error}`)
    }
  },

  /** After a sign-out they belong to somebody else. */
  forget: (): void => outdated.clear(),
}

OnlineStatusMonitor.register({
  id: 'shared compilations',
  notifyFn: (isOnline) => {
    if (isOnline) outdated.forEach((compilationId) => void sharedCopies.refresh(compilationId))
  },
})
