import { watch } from 'vue'
import { priorityContent } from '@/core/priorityContent'
import { getLogger } from '@/core/logging/Logger'
import { useAppStore } from '@/core/readerStore'

const logger = getLogger('AudioPlayer')

/**
 * Returns a function that loads the narration data of the open publication: which paragraphs are narrated, their audio
 * files and pauses. Requests to play wait for this data.
 *
 * When another publication opens or the text is reloaded, calls `onTextReplaced` and loads the new data. After a failed
 * load, tries again when the device is online again.
 */
export function useNarrationData(
  getPublicationId: () => string,
  onTextReplaced: () => void,
): () => Promise<void> {
  const store = useAppStore()
  const { getters } = store

  async function initNarration(publicationId: string): Promise<void> {
    try {
      await store.dispatch('PublicationStore/initPublicationAudio', { publicationId })
    } catch (error) {
      logger.fatal(`get error on load publication audio assets error: ${(error as Error).stack}`)
    }
    // The user has opened another publication in the meantime.
    if (publicationId !== getPublicationId()) return
    store.commit('PlaybackStore/setCurrentBookId', publicationId)
    if (getters['PlaybackStore/getCurrentParaId']) return
    const firstParaId = getters['PublicationStore/getFirstAudioParagraph']()
    store.commit('PlaybackStore/setCurrentParaId', firstParaId || null)
  }

  let loading = Promise.resolve()
  function loadNarrationData(): Promise<void> {
    loading = initNarration(getPublicationId())
    store.commit('PlaybackStore/setNarrationLoad', loading)
    priorityContent.addOptional(loading)
    return loading
  }

  watch([getPublicationId, () => getters['OpenParameterStore/getReloadRequest']], () => {
    onTextReplaced()
    void loadNarrationData()
  })
  watch(
    () => getters['ContextStore/getRetryRound'],
    async (round, previousRound) => {
      // If the device was online all the time, a running load can still succeed.
      if (previousRound) await loading
      const isDataMissing = !Object.keys(getters['PublicationStore/getAudioLinks']()).length
      if (round && isDataMissing) void loadNarrationData()
    },
  )
  return loadNarrationData
}
