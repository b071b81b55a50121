/** Its entries are its own fields, as those of a browser's storage are. */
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

/** In a browser that blocks storage, what is stored lives as long as the page. */
export function replaceBlockedStorage(page: object = window): void {
  for (const name of ['localStorage', 'sessionStorage']) {
    try {
      Reflect.get(page, name)
    } catch {
      Object.defineProperty(page, name, { value: new MemoryStorage() })
    }
  }
}
