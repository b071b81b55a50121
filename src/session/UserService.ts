import type { Context } from '@/core/configuration/Context'

export const UserService = {
  async init(_context: Pick<Context, 'parameters' | 'serverUrl'>): Promise<void> {},
}
