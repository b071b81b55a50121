/** Removes every entry whose key is not an own key of the record. */
export function removeKeysExcept(storage: Storage, keysToStay: object = {}): void {
  Object.keys(storage)
    .filter((key) => !Object.hasOwn(keysToStay, key))
    .forEach((key) => storage.removeItem(key))
}
