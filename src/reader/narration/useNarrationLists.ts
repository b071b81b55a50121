import { watch } from 'vue'
import { awaitedContent } from '@/core/awaitedContent'
import { getLogger } from '@/core/logging/Logger'
import { useAppStore } from '@/core/readerStore'

const logger = getLogger('AudioPlayer')

/** Reads which paragraphs of the open publication are voiced, and where; requests to play wait for it. */
export function useNarrationLists(getPublicationId: () => string, onLeave: () => void): () => Promise<void> {
  const store = useAppStore()
  const { getters } = store

  async function read(publicationId: string): Promise<void> {
    try {
      await store.dispatch('PublicationStore/initPublicationAudio', { publicationId })
    } catch (error) {
      logger.fatal(`get error on load publication audio assets error: ${(error as Error).stack}`)
    }
    if (publicationId !== getPublicationId()) return
    store.commit('PlaybackStore/setCurrentBookId', publicationId)
    if (getters['PlaybackStore/getCurrentParaId']) return
    const first = getters['PublicationStore/getFirstAudioParagraph']()
    store.commit('PlaybackStore/setCurrentParaId', first || null)
  }

  function load(): Promise<void> {
    const reading = read(getPublicationId())
    store.commit('PlaybackStore/setNarrationLoad', reading)
    awaitedContent.addBriefly(reading)
    return reading
  }

  watch([getPublicationId, () => getters['OpenParameterStore/getReloadRequest']], () => {
    onLeave()
    void load()
  })
  watch(
    () => getters['ContextStore/isOnline'],
    (isOnline) => {
      const isMissing = !Object.keys(getters['PublicationStore/getAudioLinks']()).length
      if (isOnline && isMissing) void load()
    },
  )
  return load
}
