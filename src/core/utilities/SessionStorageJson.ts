import { createJsonStorage } from '@/core/utilities/createJsonStorage'
import { removeKeysExcept } from '@/core/utilities/removeKeysExcept'

export const SessionStorageJson = {
  ...createJsonStorage(() => sessionStorage),
  remove: (key: string): void => sessionStorage.removeItem(key),
  removeExcept: (keysToStay: object): void => removeKeysExcept(sessionStorage, keysToStay),
}
