import { getLogger } from '@/core/logging/Logger'
import type { AgentConfig } from '@/data/agent/agentConfigBuilder'
import { describeFailure } from '@/data/agent/agentFailures'

/** In ms. Longer than a sign-out in another tab takes. */
const MAX_LOCK_WAIT = 15_000

const logger = getLogger('agentStorage')

/**
 * Runs a task while no other tab changes the owner of the databases. Runs it without a lock in old browsers, which
 * have none, and after 15 seconds, because a tab that the system has suspended may never release its lock.
 */
export async function runInOneTab<T>(
  { dbPrefix, isGuestMode }: AgentConfig,
  task: () => Promise<T>,
): Promise<T> {
  const locks = navigator.locks as LockManager | undefined
  if (!locks) return task()
  const signal = AbortSignal.timeout(MAX_LOCK_WAIT)
  let hasStarted = false
  const runTask = (): Promise<T> => {
    hasStarted = true
    return task()
  }
  try {
    return await locks.request(`agentStorage ${dbPrefix} ${isGuestMode}`, { signal }, runTask)
  } catch (error) {
    if (hasStarted) throw error
    logger.warn('Another tab does not release the documents:', describeFailure(error))
    return task()
  }
}
