import type { ActionStore } from '@/core/readerStore'
import { ContentRequestFactory } from '@/reader/publication/ContentRequest'
import { countParagraphsPerScreen } from '@/reader/publication/countParagraphsPerScreen'
import type { PublicationState } from '@/reader/publication/facade/PublicationState'

type Store = ActionStore<PublicationState>

/** Ignores an error, because the code that needs the data will load it again and handle the error. */
const ignoreError = (): void => undefined

async function loadTextAtOpeningPosition(
  store: Store,
  publicationId: string,
  meta: Promise<unknown>,
): Promise<void> {
  await store.dispatch('PublicationStore/initPublicationContent', { publicationId })
  // The direction of the text depends on the metadata. If the metadata cannot be loaded, the text is loaded anyway.
  await meta.catch(ignoreError)
  const { getters } = store
  // If the user has opened another book in the meantime, the store now contains the paragraphs of that book.
  if (getters['OpenParameterStore/getPublicationId'] !== publicationId) return
  const position =
    getters['OpenParameterStore/getParaId'] ||
    getters['PublicationStore/getFirstContentParagraph'](publicationId)
  const { topBottomContentRequest } = ContentRequestFactory
  const request = topBottomContentRequest(publicationId, position, countParagraphsPerScreen(store), false)
  // The page later requests text that is missing, and reports the error if that fails too.
  await store.dispatch('PublicationStore/getContentByContentRequest', request).catch(ignoreError)
}

/**
 * Actions that load the metadata, the list of paragraphs and the first text while the page is still being created. In
 * their names, "reading" means this loading.
 */
export const openingActions = {
  /** Starts to load a publication. Resolves when its first text is loaded or has failed to load. */
  async beginReading(store: Store, publicationId: string): Promise<void> {
    const meta = store.dispatch('PublicationStore/readMeta', publicationId)
    const content = loadTextAtOpeningPosition(store, publicationId, meta)
    // `loadTextAtOpeningPosition` waits for the metadata only later. Until then, the browser would report an unhandled
    // rejection.
    meta.catch(ignoreError)
    store.commit('PublicationStore/setBegunReading', { meta, content })
    await content.catch(ignoreError)
  },

  /** Waits for the text that `beginReading` loads. Every further call loads the list of paragraphs again. */
  async finishReading(store: Store, { publicationId }: { publicationId: string }): Promise<void> {
    const begun = store.state.begunReading
    // `content` is left out, so that the next call loads the list of paragraphs again.
    if (begun) store.commit('PublicationStore/setBegunReading', { meta: begun.meta })
    await (begun?.content ?? store.dispatch('PublicationStore/initPublicationContent', { publicationId }))
    const { getters } = store
    // The toolbar, the narration and the notes need the metadata. It can be missing although the text was loaded.
    const isShown = getters['OpenParameterStore/getPublicationId'] === publicationId
    if (isShown && !getters['PublicationStore/getMeta']()) {
      await store.dispatch('PublicationStore/readMeta', publicationId).catch(ignoreError)
    }
  },
}
