import type { Context } from '@/core/configuration/Context'

export const ShortenerService = {
  async init(_context: Context): Promise<void> {},
}
