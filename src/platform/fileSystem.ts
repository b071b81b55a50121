/** The files that the application keeps on the device; in a browser its private file store. */
export const fileSystem = {
  /** Plain http pages and some private windows have no such store, or refuse it. */
  async isUsable(): Promise<boolean> {
    try {
      return Boolean(await navigator.storage.getDirectory())
    } catch {
      return false
    }
  },
}
