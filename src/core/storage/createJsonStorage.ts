export interface JsonStorage {
  get<T>(key: string): T | null
  set(key: string, value: unknown): void
}

/**
 * Creates functions that store values as JSON. The storage is passed as a function because a browser that blocks it
 * throws an error as soon as `localStorage` is accessed.
 */
export const createJsonStorage = (getStorage: () => Storage): JsonStorage => ({
  get<T>(key: string): T | null {
    try {
      return JSON.parse(getStorage().getItem(key) ?? 'null') as T | null
    } catch (error) {
      // The stored text must not be logged, because it can contain the key of a session.
      console.error(`Can't read "${key}" from the storage: ${error instanceof Error ? error.message : error}`)
      return null
    }
  },
  set(key, value) {
    getStorage().setItem(key, JSON.stringify(value ?? null))
  },
})
