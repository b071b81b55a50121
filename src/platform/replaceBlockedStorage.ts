/**
 * A storage in memory. Each entry is a property, so that `Object.keys` lists the entries, as for the storage of a
 * browser.
 */
class MemoryStorage {
  [key: string]: unknown

  getItem(key: string): string | null {
    return Object.hasOwn(this, key) ? String(this[key]) : null
  }
  setItem(key: string, text: string): void {
    this[key] = text
  }
  removeItem(key: string): void {
    delete this[key]
  }
}

/** If the browser blocks local or session storage, replaces it with one that lasts until the page is closed. */
export function replaceBlockedStorage(page: object = window): void {
  for (const name of ['localStorage', 'sessionStorage']) {
    try {
      Reflect.get(page, name)
    } catch {
      Object.defineProperty(page, name, { value: new MemoryStorage() })
    }
  }
}
