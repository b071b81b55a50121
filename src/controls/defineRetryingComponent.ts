import { type Component, defineAsyncComponent } from 'vue'
import { waitUntilOnline } from '@/platform/waitUntilOnline'

// In ms. The delay grows with each attempt.
const FIRST_DELAY_MS = 1000
const MAX_DELAY_MS = 30_000

/**
 * Like `defineAsyncComponent`, but if the code cannot be loaded, it tries again until it succeeds. For parts without
 * which the page remains usable.
 */
export const defineRetryingComponent = <T extends Component>(loader: () => Promise<{ default: T }>): T =>
  defineAsyncComponent<T>({
    loader,
    onError(_error, retry, _fail, attempts) {
      void waitUntilOnline(Math.min(FIRST_DELAY_MS * attempts, MAX_DELAY_MS)).then(retry)
    },
  })
