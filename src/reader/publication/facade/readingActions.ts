import type { ActionStore } from '@/core/readerStore'
import type { PublicationState } from '@/reader/publication/facade/PublicationState'

type Store = ActionStore<PublicationState>

/** Whoever waits for the load is told. */
const isTold = (): void => undefined

/** Meta and paragraph list of a publication are read side by side, while its page is built. */
export const readingActions = {
  async beginReading(store: Store, publicationId: string): Promise<void> {
    const meta = store.dispatch('PublicationStore/readMeta', publicationId)
    const content = store.dispatch('PublicationStore/initPublicationContent', { publicationId })
    meta.catch(isTold)
    content.catch(isTold)
    store.commit('PublicationStore/setBegunReading', { meta, content })
  },

  /** Waits for what the opening has begun, once; whoever comes again has it read anew. */
  async finishReading(store: Store, { publicationId }: { publicationId: string }): Promise<void> {
    const begun = store.state.begunReading
    if (begun) store.commit('PublicationStore/setBegunReading', { meta: begun.meta })
    // The text's direction comes from the meta, without which it is read all the same.
    await begun?.meta.catch(isTold)
    await (begun?.content ?? store.dispatch('PublicationStore/initPublicationContent', { publicationId }))
  },
}
