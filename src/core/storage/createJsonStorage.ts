export interface JsonStorage {
  get<T>(key: string): T | null
  set(key: string, value: unknown): void
}

/** Takes a function, since a browser that blocks storage throws when it is only asked for. */
export const createJsonStorage = (getStorage: () => Storage): JsonStorage => ({
  get<T>(key: string): T | null {
    try {
      return JSON.parse(getStorage().getItem(key) ?? 'null') as T | null
    } catch (error) {
      // The text itself may hold a session.
      console.error(`Can't read "${key}" from the storage: ${error instanceof Error ? error.message : error}`)
      return null
    }
  },
  set(key, value) {
    getStorage().setItem(key, JSON.stringify(value ?? null))
  },
})
