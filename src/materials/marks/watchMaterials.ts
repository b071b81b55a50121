import type { RootStore } from '@/core/readerStore'
import type { StoreEvent } from '@/core/store'

/** Receives the id of the block whose materials have changed. Undefined if any block can have changed. */
type Listener = (blockId?: string) => void
type MutationName = StoreEvent<'mutations'>['type']
type InBlock = { blockId: string }

const listeners = new Set<Listener>()
let unsubscribe: (() => void) | undefined

const reportAnyBlock = (): void => listeners.forEach((listener) => listener())
const reportChangedBlock = ({ blockId }: InBlock): void => listeners.forEach((listener) => listener(blockId))

const reportBlockOfPayload = (payload: unknown): void => reportChangedBlock(payload as InBlock)
const reportBlockOfAnnotation = (payload: unknown): void =>
  reportChangedBlock((payload as { annotation: InBlock }).annotation)
const reportBlockOfBookmark = (payload: unknown): void =>
  reportChangedBlock((payload as { bookmark: InBlock }).bookmark)

/**
 * The mutations after which marks can change. `setAnnotations` and `setBookmarks` are missing, because
 * `changeMaterialsLoaded` follows them.
 */
const handlers: Partial<Record<MutationName, (payload: unknown) => void>> = {
  'MaterialsStore/changeMaterialsLoaded': (isLoaded) => isLoaded && reportAnyBlock(),
  'AnnotationsStore/clearStore': reportAnyBlock,
  'AnnotationsStore/addAnnotation': reportBlockOfAnnotation,
  'AnnotationsStore/changeAnnotation': reportBlockOfAnnotation,
  'AnnotationsStore/deleteAnnotationProcess': reportBlockOfAnnotation,
  'AnnotationsStore/deleteAllAnnotationProcess': reportBlockOfPayload,
  'BookmarkStore/clearStore': reportAnyBlock,
  'BookmarkStore/addBookmark': reportBlockOfBookmark,
  'BookmarkStore/deleteBookmarkProcess': reportBlockOfBookmark,
}

/**
 * Calls the listener when annotations or bookmarks change. Returns a function that removes the listener.
 *
 * All paragraphs share one subscription, because the narration commits a mutation on every frame. Each mutation then
 * costs only one lookup by its name, not one for each paragraph.
 */
export function watchMaterials(store: RootStore, listener: Listener): () => void {
  unsubscribe ??= store.subscribe(({ type, payload }) => handlers[type]?.(payload))
  listeners.add(listener)
  return () => {
    listeners.delete(listener)
    if (listeners.size) return
    unsubscribe?.()
    unsubscribe = undefined
  }
}
