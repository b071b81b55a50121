import { getLogger } from '@/core/logging/Logger'
import type { RootStore } from '@/core/readerStore'
import type { NoteEditorData } from '@/materials/annotations/AnnotationsState'
import type { ChosenHashtag } from '@/materials/notes/noteHashtags'
import type { AnnotationMaterial } from '@/materials/records/AnnotationMaterial'
import { InTextRangeLocator } from '@/reader/text/LocatorModel'

interface EditedNote {
  /** Null for a new note on the selected words. */
  annotation: AnnotationMaterial | null
  data: NoteEditorData
  /** The text as markup. */
  note: string
  hashtags: ChosenHashtag[]
}

const logger = getLogger('CreateAnnotationPopup')

/**
 * Runs `save`, but resolves as soon as the note is in the store, so that the editor can close without waiting for the
 * server. A failed save is repeated later.
 */
const saveUntilInStore = (store: RootStore, save: () => Promise<void>): Promise<void> =>
  new Promise((resolve, reject) => {
    const unsubscribe = store.subscribe(({ type }) => {
      if (type === 'AnnotationsStore/addAnnotation' || type === 'AnnotationsStore/changeAnnotation') resolve()
    })
    save()
      // Has no effect if the note is in the store, because the promise has then been resolved already.
      .then(() => reject(new Error('The note was not added to the store')), reject)
      .finally(unsubscribe)
  })

async function saveHashtags(store: RootStore, noteHashtags: ChosenHashtag[]): Promise<void> {
  try {
    await store.dispatch('NoteHashtagsStore/addNoteHashtagsForUser', { noteHashtags })
  } catch (error) {
    logger.warn(`The user's list of hashtags is not saved yet: ${error}`)
  } finally {
    await store.dispatch('NoteHashtagsStore/clearUpdatedNoteHashtags')
  }
}

/** Resolves when the note is in the store. Rejects if it could not be added there. */
export async function saveNote(
  store: RootStore,
  { annotation, data, note, hashtags }: EditedNote,
): Promise<void> {
  // Created only once, so that new hashtags have the same ids in the note and in the user's list of hashtags.
  const noteHashtags = store.getters['NoteHashtagsStore/getBuildedNoteHashtags'](hashtags).map((hashtag) =>
    hashtag.createRawMaterial(),
  )
  // Not awaited: the editor can close before the user's list of hashtags is saved.
  void saveHashtags(store, noteHashtags)
  // If the user has not changed the category, no id is passed, so that the note keeps its stored category. The editor
  // may show the default category instead, because the note's own has not been replicated yet.
  const isSameCategory = data.categoryId === annotation?.category
  const categoryId = isSameCategory ? undefined : data.categoryId || undefined
  const values = { categoryId, note, noteHashtags }
  await saveUntilInStore(store, () => {
    if (annotation) {
      const locator = new InTextRangeLocator(annotation.start, annotation.end)
      return store.dispatch('AnnotationsStore/processChangeAnnotation', { ...values, annotation, locator })
    }
    const locator = store.getters['MaterialsStore/getSelectedLocator']
    return store.dispatch('AnnotationsStore/processAddAnnotation', { ...values, locator })
  })
}
