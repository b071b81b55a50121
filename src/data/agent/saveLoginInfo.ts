import { getLogger } from '@/core/logging/Logger'
import type { AgentDatabase, WriteResult } from '@/data/agent/AgentDatabase'
import { AgentErrorTypes } from '@/data/agent/AgentErrorTypes'
import { describeFailure, isConflict, isDeviceFull, isNotFound } from '@/data/agent/agentFailures'
import { createLoginInfo, type AgentUser, type LoginInfo } from '@/data/agent/createLoginInfo'

const logger = getLogger('agentStorage')

/**
 * Saves the user record on the device. `getDatabase` is called again for writing, and throws if the user has signed out
 * in the meantime.
 */
export async function saveLoginInfo(
  user: AgentUser,
  getDatabase: () => AgentDatabase,
): Promise<WriteResult | undefined> {
  const stored = await getDatabase()
    .get<LoginInfo>('login-info')
    .catch((error) => {
      if (!isNotFound(error)) throw error
      logger.info(describeFailure(error))
      return {}
    })
  return getDatabase()
    .put(createLoginInfo(user, stored))
    .catch((error) => {
      // Without the user record, the documents can still be read. This happens if the device has no free space.
      if (isConflict(error) || isDeviceFull(error)) return undefined
      throw Object.assign(error, { type: AgentErrorTypes.SET_USER_INFO_ERROR })
    })
}
