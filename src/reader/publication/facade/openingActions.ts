import type { ActionStore } from '@/core/readerStore'
import { ContentRequestFactory } from '@/reader/publication/ContentRequest'
import { countParagraphsPerScreen } from '@/reader/publication/countParagraphsPerScreen'
import type { PublicationState } from '@/reader/publication/facade/PublicationState'

type Store = ActionStore<PublicationState>

/** Whoever waits for the load is told. */
const isTold = (): void => undefined

async function readFirstText(store: Store, publicationId: string, meta: Promise<unknown>): Promise<void> {
  await store.dispatch('PublicationStore/initPublicationContent', { publicationId })
  // The text's direction comes from the meta, without which it is read all the same.
  await meta.catch(isTold)
  const { getters } = store
  // Who has gone on meanwhile has the paragraphs of another book before him.
  if (getters['OpenParameterStore/getPublicationId'] !== publicationId) return
  const place =
    getters['OpenParameterStore/getParaId'] ||
    getters['PublicationStore/getFirstContentParagraph'](publicationId)
  const { topBottomContentRequest } = ContentRequestFactory
  const request = topBottomContentRequest(publicationId, place, countParagraphsPerScreen(store), false)
  // The page asks again for what is missing, and tells when it does not come.
  await store.dispatch('PublicationStore/getContentByContentRequest', request).catch(isTold)
}

/** Meta, paragraph list and first text of a publication are read while its page is built. */
export const openingActions = {
  /** Ends when the first text is there, or when it does not come. */
  async beginReading(store: Store, publicationId: string): Promise<void> {
    const meta = store.dispatch('PublicationStore/readMeta', publicationId)
    const content = readFirstText(store, publicationId, meta)
    meta.catch(isTold)
    store.commit('PublicationStore/setBegunReading', { meta, content })
    await content.catch(isTold)
  },

  /** Waits for what the opening has begun, once; whoever comes again has it read anew. */
  async finishReading(store: Store, { publicationId }: { publicationId: string }): Promise<void> {
    const begun = store.state.begunReading
    if (begun) store.commit('PublicationStore/setBegunReading', { meta: begun.meta })
    await (begun?.content ?? store.dispatch('PublicationStore/initPublicationContent', { publicationId }))
    const { getters } = store
    // Toolbar, voice and notes wait for the meta, which may have been lost alone. The text is there without it.
    const isShown = getters['OpenParameterStore/getPublicationId'] === publicationId
    if (isShown && !getters['PublicationStore/getMeta']()) {
      await store.dispatch('PublicationStore/readMeta', publicationId).catch(isTold)
    }
  },
}
