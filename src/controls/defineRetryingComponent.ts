import { type Component, defineAsyncComponent } from 'vue'
import { waitUntilOnline } from '@/platform/waitUntilOnline'

/** In ms, and longer after each further try. */
const FIRST_PAUSE = 1000
const LONGEST_PAUSE = 30_000

/** For what the rest of the page can do without: code that could not be fetched is asked for again. */
export const defineRetryingComponent = <T extends Component>(loader: () => Promise<{ default: T }>): T =>
  defineAsyncComponent<T>({
    loader,
    onError(_error, retry, _fail, tries) {
      void waitUntilOnline(Math.min(FIRST_PAUSE * tries, LONGEST_PAUSE)).then(retry)
    },
  })
