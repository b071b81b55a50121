import { getLogger } from '@/core/logging/Logger'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'
import { describeFailure } from '@/data/agent/agentFailures'
import type { Pouch } from '@/data/agent/loadPouch'

/** In ms. The user is waiting for the sign-out. */
const MAX_PUSH_TIME = 5000

const logger = getLogger('agentStorage')

/**
 * Returns whether the server has all revisions. Even after a successful push, it can lack documents that it has
 * refused, and those that were saved during the push.
 */
async function hasAllRevisions(remote: Pouch, local: Pouch): Promise<boolean> {
  const { results } = await local.changes({ style: 'all_docs' })
  const revisions = results.map(({ id, changes }) => [id, changes.map(({ rev }) => rev)])
  return !Object.keys(await remote.revsDiff(Object.fromEntries(revisions))).length
}

/** Sends all changes to the server before a sign-out. Returns whether the server then has every document. */
export async function pushAllDocuments(local: Pouch, openRemote: () => Pouch): Promise<boolean> {
  try {
    const remote = openRemote()
    const push = local.replicate.to(remote)
    const isComplete = push.then(() => hasAllRevisions(remote, local))
    const result = await Promise.race([isComplete, PromiseUtils.wait(MAX_PUSH_TIME)])
    push.cancel()
    return result ?? false
  } catch (error) {
    logger.info('Could not send the changes before the sign-out:', describeFailure(error))
    return false
  }
}
