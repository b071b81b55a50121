import { nextTick, onScopeDispose, ref, type Ref, watch } from 'vue'
import { getLogger } from '@/core/logging/Logger'
import { useAppStore } from '@/core/readerStore'
import { AudioLink } from '@/reader/narration/AudioLink'

interface AudioLinks {
  links: Ref<AudioLink[]>
  /** Gets the paragraph's sound and those of the next ones; without a paragraph nothing changes. */
  prepare: (paraId: string | null) => Promise<void>
  /** The link with the paragraph's sound in it; fails when that cannot be had. */
  load: (paraId: string) => Promise<AudioLink>
  releaseAll: () => void
}

const logger = getLogger('AudioPlayer')

/** Hands the same few audio elements on from paragraph to paragraph, so that the next ones are always loaded. */
export function useAudioLinks(getPublicationId: () => string): AudioLinks {
  const store = useAppStore()
  const links = ref(
    Array.from({ length: store.getters['PlaybackStore/getPreloadCount'] }, () => AudioLink.createEmptyLink()),
  )
  /** By the link's id; what is not here any more comes too late. */
  const reads = new Map<string, Promise<void>>()

  function select(paraId: string): string[] {
    const voiced = Object.keys(store.getters['PublicationStore/getAudioLinks']())
    const position = voiced.indexOf(paraId)
    return position < 0 ? [] : voiced.slice(position, position + links.value.length)
  }

  function empty(link: AudioLink): void {
    reads.delete(link.id)
    link.resetToEmpty()
  }

  /** A link keeps its sound when it goes to another place. */
  function arrange(paragraphs: string[]): void {
    const free = links.value.filter((link) => !paragraphs.includes(link.paraId))
    free.forEach(empty)
    const chosen = paragraphs.map((paraId) => {
      const link = links.value.find((held) => held.paraId === paraId) ?? (free.shift() as AudioLink)
      link.setParaId(paraId)
      return link
    })
    links.value = [...chosen, ...free]
  }

  async function readAddress(paraId: string): Promise<string> {
    const publicationId = getPublicationId()
    const address = await store.dispatch('PublicationStore/getAudioSourceLink', { publicationId, paraId })
    if (!address) throw new Error(`The sound of ${paraId} has no address`)
    return address
  }

  async function readSource(link: AudioLink): Promise<void> {
    const { id, paraId } = link
    const isWanted = () => reads.get(id) === read
    const read = readAddress(paraId).then(
      (src) => {
        if (!isWanted()) return URL.revokeObjectURL(src)
        link.setSrc(src)
        return nextTick()
      },
      (error: unknown) => {
        if (!isWanted()) return
        empty(link)
        throw error
      },
    )
    reads.set(id, read)
    await read
  }

  const fill = (link: AudioLink): Promise<void> => reads.get(link.id) ?? readSource(link)

  const find = (paraId: string) => links.value.find((link) => link.paraId === paraId)

  async function load(paraId: string): Promise<AudioLink> {
    // Giving up old sounds takes a while, so one that is here already is spoken first.
    if (!find(paraId)) arrange(select(paraId))
    const link = find(paraId)
    if (!link) throw new Error(`${paraId} has no sound`)
    await fill(link)
    return link
  }

  async function prepare(paraId: string | null): Promise<void> {
    const paragraphs = paraId ? select(paraId) : []
    if (!paraId || !paragraphs.length) return
    arrange(paragraphs)
    try {
      await load(paraId)
      // The paragraph itself comes first: somebody may wait for it.
      await Promise.all(links.value.filter((link) => link.paraId).map(fill))
    } catch (error) {
      logger.warn(`Get error on create links error: ${error}`)
    }
  }

  // In a compilation that was changed a paragraph may speak what stood elsewhere before.
  watch(
    () => store.getters['PublicationStore/getAudioLinks'](),
    (addresses, before) =>
      links.value.filter(({ paraId }) => addresses[paraId] !== before[paraId]).forEach(empty),
  )

  const releaseAll = (): void => links.value.forEach(empty)
  onScopeDispose(releaseAll)
  return { links, prepare, load, releaseAll }
}
