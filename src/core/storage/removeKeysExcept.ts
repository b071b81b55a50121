/** Removes all entries from the storage, except for those whose key is a property of `keysToStay`. */
export function removeKeysExcept(storage: Storage, keysToStay: object = {}): void {
  Object.keys(storage)
    .filter((key) => !Object.hasOwn(keysToStay, key))
    .forEach((key) => storage.removeItem(key))
}
