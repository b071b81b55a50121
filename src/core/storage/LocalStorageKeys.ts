import { removeKeysExcept } from '@/core/storage/removeKeysExcept'

export const LocalStorageKeys = {
  setStorageKey: (key: string, text: string): void => localStorage.setItem(key, text),
  getStorageKey: (key: string): string | null => localStorage.getItem(key),
  removeStorageKey: (key: string): void => localStorage.removeItem(key),
  removeExcept: (keysToStay?: object): void => removeKeysExcept(localStorage, keysToStay),
}
