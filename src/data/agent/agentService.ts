import { agentEvents } from '@/data/agent/agentEvents'
import type { Context } from '@/core/configuration/Context'

export const agentService = {
  async init(_context: Context): Promise<void> {},
  on: agentEvents.on.bind(agentEvents),
  off: agentEvents.off.bind(agentEvents),
}
