import type { RootStore } from '@/core/readerStore'
import type { ActionPayload, StoreEvent } from '@/core/store'

/** Called with the block that has changed; without one when any may have. */
type Listener = (blockId?: string) => void
type MutationName = StoreEvent<'mutations'>['type']

const listeners = new Set<Listener>()
let stopFollowing: (() => void) | undefined

const everywhere = (): void => listeners.forEach((listener) => listener())
const inBlock = (blockId: string): void => listeners.forEach((listener) => listener(blockId))

const inBlockOfPayload = (payload: unknown): void => inBlock((payload as { blockId: string }).blockId)
const atAnnotation = (payload: unknown): void =>
  inBlockOfPayload((payload as ActionPayload<'AnnotationsStore/addAnnotation'>).annotation)
const atBookmark = (payload: unknown): void =>
  inBlockOfPayload((payload as ActionPayload<'BookmarkStore/deleteBookmark'>).bookmark)

const steps: Partial<Record<MutationName, (payload: unknown) => void>> = {
  'MaterialsStore/changeMaterialsLoaded': (isLoaded) => isLoaded && everywhere(),
  'AnnotationsStore/clearStore': everywhere,
  'AnnotationsStore/addAnnotation': atAnnotation,
  'AnnotationsStore/changeAnnotation': atAnnotation,
  'AnnotationsStore/deleteAnnotationProcess': atAnnotation,
  'AnnotationsStore/deleteAllAnnotationProcess': inBlockOfPayload,
  'BookmarkStore/clearStore': everywhere,
  'BookmarkStore/addBookmark': atBookmark,
  'BookmarkStore/deleteBookmarkProcess': atBookmark,
}

/**
 * Tells of changed materials until the given function is called. One subscription serves all paragraphs:
 * narration commits on every frame, and then a look-up by name is all that happens.
 */
export function watchMaterials(store: RootStore, listener: Listener): () => void {
  stopFollowing ??= store.subscribe(({ type, payload }) => steps[type]?.(payload))
  listeners.add(listener)
  return () => {
    listeners.delete(listener)
    if (listeners.size) return
    stopFollowing?.()
    stopFollowing = undefined
  }
}
