import type { AppStore } from '@/core/readerStore'
import type { ContentRequest } from '@/reader/publication/ContentRequest'

export interface TextLoader {
  isLoading: () => boolean
  /** Settles once no text is being loaded. */
  whenIdle: () => Promise<void>
  /** Never fails: failures go to `onError`. */
  load: (request: ContentRequest) => Promise<void>
}

/** Two places in a book never load over each other. Whoever has left a book holds up nobody. */
export function createTextLoader(store: AppStore, onError: (error: unknown) => void): TextLoader {
  let pendingRequest: Promise<void> | undefined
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
