import { SessionStorageJson } from '@/core/storage/SessionStorageJson'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'

const KEY = 'isUserInOtherTab'

/** If another tab has reloaded this one, resolves when the user comes to this tab. Otherwise it is already resolved. */
const arrival = PromiseUtils.createDeferred()

function resolveIfVisible(): void {
  if (!document.hidden) arrival.resolve()
}

if (SessionStorageJson.get<boolean>(KEY)) {
  SessionStorageJson.remove(KEY)
  for (const name of ['visibilitychange', 'pointerup', 'keydown']) {
    window.addEventListener(name, resolveIfVisible)
  }
} else {
  arrival.resolve()
}

/** In which tab the user is, if the application is open in several ones. */
export const userPresence = {
  /** Call this before the page is reloaded because of something that the user has done in another tab. */
  expectInOtherTab: (): void => SessionStorageJson.set(KEY, true),

  /** Resolves when the user is in this tab. Two tabs can be visible at the same time, in two windows. */
  async whenHere(): Promise<void> {
    await arrival.promise
    while (document.hidden) {
      await new Promise((resolve) => document.addEventListener('visibilitychange', resolve, { once: true }))
    }
  },
}
