import type { Context } from '@/core/configuration/Context'

export const LibraryStoreService = {
  /** May come before `init`, and again at any time. */
  setUserId(_id: string): void {},
  async init(_context: Context): Promise<void> {},
}
