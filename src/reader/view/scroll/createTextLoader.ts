import type { AppStore } from '@/core/store'
import type { ContentRequest } from '@/reader/publication/ContentRequest'

/** One for the whole application: two books, or two places in one, never load over each other. */
let pendingRequest: Promise<void> | undefined

export interface TextLoader {
  isLoading: () => boolean
  /** Settles once no text is being loaded, for whomever it was. */
  whenIdle: () => Promise<void>
  /** Never fails: failures go to `onError`. */
  load: (request: ContentRequest) => Promise<void>
}

export function createTextLoader(store: AppStore, onError: (error: unknown) => void): TextLoader {
  return {
    isLoading: () => pendingRequest !== undefined,
    async whenIdle() {
      while (pendingRequest) await pendingRequest
    },
    async load(request) {
      const loading = store.dispatch('PublicationStore/getContentByContentRequest', request).catch(onError)
      pendingRequest = loading
      await loading
      if (pendingRequest === loading) pendingRequest = undefined
    },
  }
}
