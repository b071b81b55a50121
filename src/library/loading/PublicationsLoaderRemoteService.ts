export const PublicationsLoaderRemoteService = {
  /** Drops what was cached for one user. */
  async clearCacheData(): Promise<void> {},
}
