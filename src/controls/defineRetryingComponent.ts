import { type Component, defineAsyncComponent } from 'vue'
import { waitUntilOnline } from '@/platform/waitUntilOnline'

// The delay between two attempts grows from the first value to the second.
const FIRST_DELAY_MS = 1000
const MAX_DELAY_MS = 30_000

/**
 * Like `defineAsyncComponent`, but if the code cannot be loaded, it tries again until it succeeds. Use it for
 * parts that the page can do without in the meantime.
 */
export const defineRetryingComponent = <T extends Component>(loader: () => Promise<{ default: T }>): T =>
  defineAsyncComponent<T>({
    loader,
    onError(_error, retry, _fail, attempts) {
      void waitUntilOnline(Math.min(FIRST_DELAY_MS * attempts, MAX_DELAY_MS)).then(retry)
    },
  })
