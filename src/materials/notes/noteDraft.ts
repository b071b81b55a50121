import { effectScope, onScopeDispose, watch } from 'vue'
import { PopupNames } from '@/core/constants/navigation/PopupNames'
import { getLogger } from '@/core/logging/Logger'
import type { AppStore } from '@/core/readerStore'
import { LocalStorageJson } from '@/core/storage/LocalStorageJson'
import { LocalStorageKeys } from '@/core/storage/LocalStorageKeys'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'
import { drafts } from '@/data/drafts'
import { getMaterialRange } from '@/materials/marks/getMaterialRange'
import { areSameHashtags, type ChosenHashtag } from '@/materials/notes/noteHashtags'
import type { AnnotationMaterial } from '@/materials/records/AnnotationMaterial'
import { savedMaterials } from '@/materials/saving/savedMaterials'
import { runWithLock } from '@/platform/runWithLock'
import { userPresence } from '@/platform/userPresence'
import { openNoteEditor } from '@/reader/selection/menu/openNoteEditor'
import { deserialize, InTextRangeLocator } from '@/reader/text/LocatorModel'

/*
 * While the note editor is open, `autosaveDraft` stores its unsaved changes. After a reload or a crash, `reopenDraft`
 * opens the editor again, which reads the changes with `findDraft`.
 */

/** The unsaved changes of a note, as they are stored on the device. There is at most one draft for each book. */
interface NoteDraft {
  /** Undefined for a new note. */
  annotationId?: string
  /** The serialized range of the annotated words. */
  locator: string
  /** The text before the changes, as markup. */
  basis: string
  /** The changed text, as markup. */
  note: string
  /** The hashtags of the note. */
  tags: ChosenHashtag[]
  categoryId: number | ''
}

/** In ms. */
const RETRY_PAUSE = 60_000

const logger = getLogger('CreateAnnotationPopup')

const { getKey } = drafts
/** Counts the calls of `reopenDraft`, because only the newest one may open the editor. */
let reopenCount = 0

const readDraft = (bookId: string): NoteDraft | null => LocalStorageJson.get(getKey(bookId))

/** Returns the draft of this note, if the page was closed or reloaded before the note was saved. */
export function findDraft(
  bookId: string,
  { annotationId, locator }: Pick<NoteDraft, 'annotationId' | 'locator'>,
): NoteDraft | null {
  const draft = readDraft(bookId)
  // If the note was deleted on another device, its draft continues as a new note at the same words.
  const isSameNote = annotationId ? draft?.annotationId === annotationId : draft?.locator === locator
  return isSameNote ? draft : null
}

function writeDraft(bookId: string, draft: NoteDraft | null): void {
  try {
    if (draft) LocalStorageJson.set(getKey(bookId), draft)
    else LocalStorageKeys.removeStorageKey(getKey(bookId))
  } catch (error) {
    logger.warn(`The draft of the note was not stored on the device: ${error}`)
  }
}

/** Resolves when all notes of the book are saved. Tries again until then, even if this takes hours. */
async function whenNotesSaved(bookId: string): Promise<void> {
  while (!(await savedMaterials.annotations.flush(bookId))) await PromiseUtils.wait(RETRY_PAUSE)
}

/**
 * Stores unsaved changes of a note on the device, where they survive a reload or a crash. They stay there until the
 * note is saved. If two tabs edit notes of the same book, the second tab stores its draft only when the first one has
 * saved its note.
 *
 * `getDraft` must return null if there are no unsaved changes. To discard the draft without saving the note, call the
 * returned function before the editor closes.
 */
export function autosaveDraft(bookId: string, getDraft: () => NoteDraft | null): () => void {
  let isDiscarded = false
  const editorClosed = PromiseUtils.createDeferred()
  const editorScope = effectScope()
  void runWithLock(getKey(bookId), async () => {
    // The editor can already be closed when the other tab releases the lock.
    if (!editorScope.active) return
    editorScope.run(() => watch(getDraft, (draft) => writeDraft(bookId, draft), { immediate: true }))
    await editorClosed.promise
    if (!isDiscarded) await whenNotesSaved(bookId)
    writeDraft(bookId, null)
  })
  onScopeDispose(editorClosed.resolve)
  return () => {
    isDiscarded = true
  }
}

/** Whether this or another tab still needs the draft, because a note is being edited or saved. */
async function isDraftInUse(bookId: string): Promise<boolean> {
  const locks = navigator.locks as LockManager | undefined
  const { held = [] } = (await locks?.query()) ?? {}
  return held.some(({ name }) => name === getKey(bookId))
}

/** Whether the note was saved after all, for example just before the page was closed. */
const isDraftSaved = (draft: NoteDraft, savedNotes: AnnotationMaterial[]): boolean =>
  savedNotes.some(
    (saved) =>
      saved.note === draft.note &&
      areSameHashtags(saved.noteHashtags, draft.tags) &&
      getMaterialRange(saved).serialize() === draft.locator,
  )

/**
 * Opens the note editor again if the page was closed or reloaded while the user was writing a note. If the book is open
 * in several tabs, the editor opens in the one that the user sees. Called each time the notes of the book are loaded.
 */
export async function reopenDraft(store: AppStore, bookId: string): Promise<void> {
  const count = ++reopenCount
  await userPresence.whenHere()
  // The notes were loaded again in the meantime, possibly for another user or book. The newer call continues.
  if (count !== reopenCount) return
  // If the user has signed out since then, the draft was moved out of local storage.
  if (!readDraft(bookId)) await drafts.restore(getKey(bookId))
  const isEditorOpen = store.getters['ManagePopupStore/isPopupOpened'](PopupNames.CREATE_ANNOTATION_POPUP)
  if (isEditorOpen || (await isDraftInUse(bookId))) return
  // Read only now, because an editor that is closing removes its draft before it releases the lock.
  const draft = readDraft(bookId)
  if (!draft) return
  const notes = store.getters['AnnotationsStore/getFlattenedAnnListViews'](bookId)
  if (isDraftSaved(draft, notes)) {
    writeDraft(bookId, null)
    return
  }
  const annotation = notes.find(({ id }) => id === draft.annotationId) ?? null
  const locator = deserialize(draft.locator)
  if (!(locator instanceof InTextRangeLocator)) return
  if (!annotation) await store.dispatch('MaterialsStore/setSelectedLocator', { locator })
  // The editor finds the draft with `findDraft`.
  await openNoteEditor({ store }, annotation)
}
