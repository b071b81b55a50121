import { omit } from 'es-toolkit'
import { ErrorTypes } from '@/core/constants/application/ErrorTypes'
import { getLogger } from '@/core/logging/Logger'
import type { CompilationItemDocument } from '@/data/documents/UserDocuments'
import { isRefusal } from '@/data/isRefusal'
import { readCompilation, readCompilationItems } from '@/data/readCompilation'
import { RestClient } from '@/data/RestClient'
import { savedSet } from '@/data/savedSet'
import { waitingStates } from '@/data/waitingStates'

const logger = getLogger('CompilationsStore')

/** Of old excerpts it may hold somebody's session. */
const withPlainSound = (item: CompilationItemDocument): CompilationItemDocument =>
  typeof item.audio === 'string' ? { ...item, audio: item.audio.replace(/[?#].*$/, '') } : item

/** It is made of what is stored, whatever is open here. Gives its address. */
async function persist(compilationId: string): Promise<string> {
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
}

/** A compilation that was never shared stays private, and one that is gone has nothing to tell. */
async function refresh(compilationId: string): Promise<void> {
  try {
    const { sharingUrl } = await readCompilation(compilationId)
    if (sharingUrl) await persist(compilationId)
  } catch (error) {
    if ((error as { type?: string }).type !== ErrorTypes.EMPTY_DATA) throw error
  }
}

async function withdraw(compilationId: string): Promise<void> {
  const { data } = await RestClient.restRequest('post', 'CompilationsSharing', 'withdraw', { compilationId })
  if (isRefusal(data)) throw new Error(`${compilationId} is still shared`)
}

const tasks = { refresh, withdraw }

/** What is to be done with the copies that are behind, by compilation. It waits for the next connection. */
const behind = savedSet<keyof typeof tasks | null>({
  load: async () => null,
  async save(compilationId, task) {
    if (task) await tasks[task](compilationId)
  },
  join: (_known, task) => task,
  isQuiet: true,
  waiting: waitingStates('sharedCopies'),
})

/** Never fails: the change itself is stored already. */
const bringUpToDate = (compilationId: string, task: keyof typeof tasks): Promise<void> =>
  behind
    .save(compilationId, task)
    .catch((error) => logger.warn(`The shared copy of ${compilationId} is behind: ${error}`))

/** What others read at the link. */
export const sharedCopies = {
  persist,
  refresh: (compilationId: string): Promise<void> => bringUpToDate(compilationId, 'refresh'),
  /** For a compilation that was deleted. */
  withdraw: (compilationId: string): Promise<void> => bringUpToDate(compilationId, 'withdraw'),
}
