import { watch } from 'vue'
import { useAppStore } from '@/core/store'

/**
 * Calls `repeatRequests` in each new retry round. A round starts when the device is online again and, with growing
 * pauses, after a request has failed although the server can be reached.
 */
export function onRetryRound(repeatRequests: () => unknown): void {
  const store = useAppStore()
  watch(
    () => store.getters['ContextStore/getRetryRound'],
    // The round is 0 while the device is offline. Vue reports the error if a returned promise is rejected.
    (round) => (round ? repeatRequests() : undefined),
  )
}
