import type { ReadStore } from '@/core/store'

/**
 * Whether search fields offer a keyboard on the screen. It is for Arabic and Persian, whose letters a computer's
 * keyboard can lack. Phones and tablets have their own.
 */
export const hasVirtualKeyboard = ({ getters }: ReadStore, language: string): boolean =>
  ['ar', 'fa'].includes(language) &&
  !getters['ContextStore/isDevice'] &&
  !getters['ContextStore/isDeviceBrowser']
