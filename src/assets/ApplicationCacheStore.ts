export const ApplicationCacheStore = {
  async init(): Promise<void> {},
}
