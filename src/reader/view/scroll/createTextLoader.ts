import type { AppStore } from '@/core/readerStore'
import type { ContentRequest } from '@/reader/publication/ContentRequest'

export interface TextLoader {
  isLoading: () => boolean
  /** Resolves when no text is being loaded. */
  whenIdle: () => Promise<void>
  /** Never rejects. Errors are passed to `onError`. */
  loadText: (request: ContentRequest) => Promise<void>
}

/**
 * Creates an object that loads text. Callers can wait until its request has ended before they load another part of the
 * book. Each open book has its own loader, so it never waits for the requests of a closed book.
 */
export function createTextLoader(store: AppStore, onError: (error: unknown) => void): TextLoader {
  let pendingRequest: Promise<void> | undefined
  return {
    isLoading: () => pendingRequest !== undefined,
    async whenIdle() {
      while (pendingRequest) await pendingRequest
    },
    async loadText(request) {
      const newRequest = store.dispatch('PublicationStore/getContentByContentRequest', request).catch(onError)
      pendingRequest = newRequest
      await newRequest
      if (pendingRequest === newRequest) pendingRequest = undefined
    },
  }
}
