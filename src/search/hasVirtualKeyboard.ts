import type { ReadStore } from '@/core/store'

/** Keys on the screen are for scripts that a keyboard may lack; phones bring theirs. */
export const hasVirtualKeyboard = ({ getters }: ReadStore, language: string): boolean =>
  ['ar', 'fa'].includes(language) &&
  !getters['ContextStore/isDevice'] &&
  !getters['ContextStore/isDeviceBrowser']
