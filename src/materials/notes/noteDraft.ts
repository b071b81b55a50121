import { effectScope, onScopeDispose, watch } from 'vue'
import { PopupNames } from '@/core/constants/navigation/PopupNames'
import { getLogger } from '@/core/logging/Logger'
import type { AppStore } from '@/core/readerStore'
import { LocalStorageJson } from '@/core/storage/LocalStorageJson'
import { LocalStorageKeys } from '@/core/storage/LocalStorageKeys'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'
import { drafts } from '@/data/drafts'
import { getMaterialRange } from '@/materials/marks/MaterialHighlighter'
import { areSameHashtags, type ChosenHashtag } from '@/materials/notes/noteHashtags'
import { savedMaterials } from '@/materials/saving/savedMaterials'
import { runWithLock } from '@/platform/runWithLock'
import { openNoteEditor } from '@/reader/selection/menu/openNoteEditor'
import { deserialize, InTextRangeLocator } from '@/reader/text/LocatorModel'

/** A note that is being written. */
interface NoteDraft {
  /** None for a new note. */
  annotationId?: string
  /** The text form of the place in the book. */
  locator: string
  /** Markup: the stored text that the writing began with, and what has become of it. */
  basis: string
  note: string
  tags: ChosenHashtag[]
  categoryId: number | ''
}

/** In ms. */
const RETRY_PAUSE = 60_000

const logger = getLogger('CreateAnnotationPopup')

const { getKey } = drafts

const readDraft = (bookId: string): NoteDraft | null => LocalStorageJson.get(getKey(bookId))

/** What was typed of this note before the page was loaded again. */
export function findDraft(
  bookId: string,
  { annotationId, locator }: Pick<NoteDraft, 'annotationId' | 'locator'>,
): NoteDraft | null {
  const draft = readDraft(bookId)
  // A note that was deleted elsewhere meanwhile has become a new one.
  const isSame = annotationId ? draft?.annotationId === annotationId : draft?.locator === locator
  return isSame ? draft : null
}

function write(bookId: string, draft: NoteDraft | null): void {
  try {
    if (draft) LocalStorageJson.set(getKey(bookId), draft)
    else LocalStorageKeys.removeStorageKey(getKey(bookId))
  } catch (error) {
    logger.warn(`The note is kept in the editor alone: ${error}`)
  }
}

/** The store tries to save by itself as long as it has to; this only asks. */
async function untilNotesAreStored(bookId: string): Promise<void> {
  while (!(await savedMaterials.annotations.flush(bookId))) await PromiseUtils.wait(RETRY_PAUSE)
}

/**
 * From the first letter or tag until the note is stored or dropped it lies on the device as well: there it outlives a
 * reload and a crash. Of two tabs with the same book the one that was first writes it. Gives back what drops it.
 */
export function autosaveDraft(bookId: string, read: () => NoteDraft | null): () => void {
  let isDropped = false
  const closing = PromiseUtils.createDeferred()
  const writing = effectScope()
  void runWithLock(getKey(bookId), async () => {
    if (!writing.active) return
    writing.run(() => watch(read, (draft) => write(bookId, draft), { immediate: true }))
    await closing.promise
    if (!isDropped) await untilNotesAreStored(bookId)
    write(bookId, null)
  })
  onScopeDispose(closing.resolve)
  return () => {
    isDropped = true
  }
}

async function isWrittenInOtherTab(bookId: string): Promise<boolean> {
  const locks = navigator.locks as LockManager | undefined
  const { held = [] } = (await locks?.query()) ?? {}
  return held.some(({ name }) => name === getKey(bookId))
}

/** Opens the editor again on the note that was being written when the page went. */
export async function reopenDraft(store: AppStore, bookId: string): Promise<void> {
  if (!readDraft(bookId)) await drafts.restore(getKey(bookId))
  const draft = readDraft(bookId)
  if (!draft) return
  const isEditorOpen = store.getters['ManagePopupStore/isPopupOpened'](PopupNames.CREATE_ANNOTATION_POPUP)
  if (isEditorOpen || (await isWrittenInOtherTab(bookId))) return
  const notes = store.getters['AnnotationsStore/getFlattenedAnnListViews'](bookId)
  const isStored = notes.some(
    (note) =>
      note.note === draft.note &&
      areSameHashtags(note.noteHashtags, draft.tags) &&
      getMaterialRange(note).serialize() === draft.locator,
  )
  if (isStored) {
    write(bookId, null)
    return
  }
  const annotation = notes.find(({ id }) => id === draft.annotationId) ?? null
  const locator = deserialize(draft.locator)
  if (!(locator instanceof InTextRangeLocator)) return
  if (!annotation) await store.dispatch('MaterialsStore/setSelectedLocator', { locator })
  await openNoteEditor({ store }, annotation)
}
