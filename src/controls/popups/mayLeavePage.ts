import { askToConfirm } from '@/controls/popups/confirmTasks'
import { hasUnsavedText } from '@/controls/popups/unsavedText'
import type { AppStore } from '@/core/store'

/**
 * True from the user's agreement until the next page opens. Several parts of the application check in that time whether
 * the page may close, but the user is asked only once.
 */
let isAllowed = false

/**
 * Asks the user whether the page may close, if unsaved text would be lost. Returns false if they want to stay, or if
 * another question is already open.
 */
export async function mayLeavePage(store: AppStore): Promise<boolean> {
  if (!shouldAskBeforeLeaving()) return true
  isAllowed = await askToConfirm(store)
  return isAllowed
}

export const shouldAskBeforeLeaving = (): boolean => !isLeavingAllowed() && hasUnsavedText()

export const isLeavingAllowed = (): boolean => isAllowed

/** Call this when the next page has opened or could not be opened. */
export function resetLeavePermission(): void {
  isAllowed = false
}

/** Opens another page with `openPage`. Use this if the user has already agreed, or if they lose no text. */
export async function leaveWithoutAsking(openPage: () => Promise<unknown>): Promise<void> {
  isAllowed = true
  try {
    await openPage()
  } finally {
    resetLeavePermission()
  }
}
