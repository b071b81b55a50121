import { onScopeDispose, watch } from 'vue'
import { PopupNames } from '@/core/constants/navigation/PopupNames'
import { getLogger } from '@/core/logging/Logger'
import type { AppStore } from '@/core/readerStore'
import { LocalStorageJson } from '@/core/storage/LocalStorageJson'
import { LocalStorageKeys } from '@/core/storage/LocalStorageKeys'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'
import type { ChosenHashtag } from '@/materials/notes/chooseHashtags'
import { withLock } from '@/platform/withLock'
import { openNoteEditor } from '@/reader/selection/menu/openNoteEditor'
import { deserialize, InTextRangeLocator } from '@/reader/text/LocatorModel'

/** A note that is being written. */
export interface NoteDraft {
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

const logger = getLogger('CreateAnnotationPopup')

const getKey = (bookId: string): string => `noteDraft_${bookId}`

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

/**
 * While the editor is open its text lies on the device as well: there it outlives a reload and a crash. Of two tabs
 * with the same book the one that was first writes it.
 */
export function keepDraft(bookId: string, read: () => NoteDraft | null): void {
  const key = getKey(bookId)
  const closing = PromiseUtils.createDeferred()
  let isOpen = true

  function write(draft: NoteDraft | null): void {
    try {
      if (draft) LocalStorageJson.set(key, draft)
      else LocalStorageKeys.removeStorageKey(key)
    } catch (error) {
      logger.warn(`The note is kept in the editor alone: ${error}`)
    }
  }

  void withLock(key, async () => {
    if (!isOpen) return
    const stopWriting = watch(read, write, { immediate: true })
    await closing.promise
    stopWriting()
    write(null)
  })
  onScopeDispose(() => {
    isOpen = false
    closing.resolve()
  })
}

async function isWrittenInOtherTab(bookId: string): Promise<boolean> {
  const locks = navigator.locks as LockManager | undefined
  const { held = [] } = (await locks?.query()) ?? {}
  return held.some(({ name }) => name === getKey(bookId))
}

/** Opens the editor again on the note that was being written when the page went. */
export async function reopenDraft(store: AppStore, bookId: string): Promise<void> {
  const draft = readDraft(bookId)
  if (!draft) return
  const isEditorOpen = store.getters['ManagePopupStore/isPopupOpened'](PopupNames.CREATE_ANNOTATION_POPUP)
  if (isEditorOpen || (await isWrittenInOtherTab(bookId))) return
  const notes = store.getters['AnnotationsStore/getFlattenedAnnListViews'](bookId)
  const annotation = notes.find(({ id }) => id === draft.annotationId) ?? null
  const locator = deserialize(draft.locator)
  if (!(locator instanceof InTextRangeLocator)) return
  if (!annotation) await store.dispatch('MaterialsStore/setSelectedLocator', { locator })
  await openNoteEditor({ store }, annotation)
}
