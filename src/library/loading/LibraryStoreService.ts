import type { Context } from '@/core/configuration/Context'

export const LibraryStoreService = {
  async init(_context: Context): Promise<void> {},
}
