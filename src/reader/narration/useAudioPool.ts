import { nextTick, onScopeDispose, ref, type Ref, watch } from 'vue'
import { getLogger } from '@/core/logging/Logger'
import { useAppStore } from '@/core/readerStore'
import { AudioLink } from '@/reader/narration/AudioLink'

export interface AudioPool {
  /** One for each `<audio>` element of the player. */
  links: Ref<AudioLink[]>
  /** Loads the audio of a paragraph, then that of the next narrated paragraphs. Does nothing for null. */
  preloadAudioFrom: (paraId: string | null) => Promise<void>
  /** Loads the audio of a paragraph and returns its link. Rejects if there is no audio or if it cannot be loaded. */
  loadAudio: (paraId: string) => Promise<AudioLink>
  releaseAllAudio: () => void
}

const logger = getLogger('AudioPlayer')

/** Loads the audio of the next paragraphs in advance. All paragraphs share a few `<audio>` elements. */
export function useAudioPool(getPublicationId: () => string): AudioPool {
  const store = useAppStore()
  const links = ref(
    Array.from({ length: store.getters['PlaybackStore/getPreloadCount'] }, () => AudioLink.createEmptyLink()),
  )
  /** Running and finished loads. If `releaseLink` removes a load that is still running, its result is ignored. */
  const loadsByLinkId = new Map<string, Promise<void>>()

  const findLink = (paraId: string) => links.value.find((link) => link.paraId === paraId)

  /** Returns the ids of this paragraph and of the next narrated ones, one for each link. */
  function listNarratedParagraphsFrom(paraId: string): string[] {
    const narrated = Object.keys(store.getters['PublicationStore/getAudioLinks']())
    const index = narrated.indexOf(paraId)
    return index < 0 ? [] : narrated.slice(index, index + links.value.length)
  }

  function releaseLink(link: AudioLink): void {
    loadsByLinkId.delete(link.id)
    link.resetToEmpty()
  }

  /** Assigns a link to each of these paragraphs. If a paragraph already has one, it keeps its link and its audio. */
  function assignLinks(paraIds: string[]): void {
    const freeLinks = links.value.filter((link) => !paraIds.includes(link.paraId))
    freeLinks.forEach(releaseLink)
    const assignedLinks: AudioLink[] = []
    for (const paraId of paraIds) {
      // There is a free link for each of the others, because `paraIds` is not longer than the list of links.
      const link = findLink(paraId) ?? (freeLinks.shift() as AudioLink)
      link.setParaId(paraId)
      assignedLinks.push(link)
    }
    links.value = [...assignedLinks, ...freeLinks]
  }

  async function fetchAudioUrl(paraId: string): Promise<string> {
    const publicationId = getPublicationId()
    const url = await store.dispatch('PublicationStore/getAudioSourceLink', { publicationId, paraId })
    if (!url) throw new Error(`There is no audio URL for ${paraId}`)
    return url
  }

  async function loadLink(link: AudioLink): Promise<void> {
    const { id, paraId } = link
    const isStillWanted = () => loadsByLinkId.get(id) === load
    const load = fetchAudioUrl(paraId).then(
      (src) => {
        if (!isStillWanted()) return URL.revokeObjectURL(src)
        link.setSrc(src)
        // After this tick, the `<audio>` element has the new URL.
        return nextTick()
      },
      (error: unknown) => {
        if (!isStillWanted()) return
        releaseLink(link)
        throw error
      },
    )
    loadsByLinkId.set(id, load)
    await load
  }

  const loadLinkOnce = (link: AudioLink): Promise<void> => loadsByLinkId.get(link.id) ?? loadLink(link)

  async function loadAudio(paraId: string): Promise<AudioLink> {
    // `assignLinks` releases the audio of other paragraphs. That takes time and would delay this paragraph, so it is
    // only called if the paragraph has no link yet.
    if (!findLink(paraId)) assignLinks(listNarratedParagraphsFrom(paraId))
    const link = findLink(paraId)
    if (!link) throw new Error(`${paraId} has no audio`)
    await loadLinkOnce(link)
    return link
  }

  async function preloadAudioFrom(paraId: string | null): Promise<void> {
    if (!paraId) return
    const paraIds = listNarratedParagraphsFrom(paraId)
    if (!paraIds.length) return
    assignLinks(paraIds)
    try {
      // The user may be waiting for this paragraph, so the others are loaded after it.
      await loadAudio(paraId)
      await Promise.all(links.value.filter((link) => link.paraId).map(loadLinkOnce))
    } catch (error) {
      logger.warn(`Get error on create links error: ${error}`)
    }
  }

  // When a compilation is edited, a paragraph id can get another paragraph's audio. The old audio is then released.
  watch(
    () => store.getters['PublicationStore/getAudioLinks'](),
    (audioFiles, previousAudioFiles) => {
      const hasNewAudio = ({ paraId }: AudioLink) => audioFiles[paraId] !== previousAudioFiles[paraId]
      links.value.filter(hasNewAudio).forEach(releaseLink)
    },
  )

  const releaseAllAudio = (): void => links.value.forEach(releaseLink)
  onScopeDispose(releaseAllAudio)
  return { links, preloadAudioFrom, loadAudio, releaseAllAudio }
}
