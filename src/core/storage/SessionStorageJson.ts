import { createJsonStorage } from '@/core/storage/createJsonStorage'
import { removeKeysExcept } from '@/core/storage/removeKeysExcept'

export const SessionStorageJson = {
  ...createJsonStorage(() => sessionStorage),
  remove: (key: string): void => sessionStorage.removeItem(key),
  removeExcept: (keysToStay: object): void => removeKeysExcept(sessionStorage, keysToStay),
}
