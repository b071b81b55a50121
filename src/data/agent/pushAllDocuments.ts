import { getLogger } from '@/core/logging/Logger'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'
import { describeFailure } from '@/data/agent/agentFailures'
import type { Pouch } from '@/data/agent/loadPouch'

const LONGEST_PUSH = 5000

const logger = getLogger('agentStorage')

/** Asks for every revision: one that was refused earlier, or written during the push, is not among the sent. */
async function hasEverything(remote: Pouch, local: Pouch): Promise<boolean> {
  const { results } = await local.changes({ style: 'all_docs' })
  const revisions = results.map(({ id, changes }) => [id, changes.map(({ rev }) => rev)])
  return !Object.keys(await remote.revsDiff(Object.fromEntries(revisions))).length
}

/** Whether the server has every document then. Gives up before whoever signs out loses patience. */
export async function pushAllDocuments(local: Pouch, openRemote: () => Pouch): Promise<boolean> {
  try {
    const remote = openRemote()
    const push = local.replicate.to(remote)
    const isSent = push.then(() => hasEverything(remote, local))
    const outcome = await Promise.race([isSent, PromiseUtils.wait(LONGEST_PUSH)])
    push.cancel()
    return outcome ?? false
  } catch (error) {
    logger.info('changes could not be sent before the log-out:', describeFailure(error))
    return false
  }
}
