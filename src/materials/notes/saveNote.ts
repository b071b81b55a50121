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
  /** Markup. */
  note: string
  tags: ChosenHashtag[]
}

const logger = getLogger('CreateAnnotationPopup')

/** Settles as soon as the note stands in the store. The store itself sees to it that it is stored, outage or not. */
const untilInStore = (store: RootStore, save: () => Promise<void>): Promise<void> =>
  new Promise((resolve, reject) => {
    const stop = store.subscribe(({ type }) => {
      if (type === 'AnnotationsStore/addAnnotation' || type === 'AnnotationsStore/changeAnnotation') resolve()
    })
    save()
      .then(() => reject(new Error('The store has not taken the note')), reject)
      .finally(stop)
  })

async function saveHashtags(store: RootStore, noteHashtags: ChosenHashtag[]): Promise<void> {
  try {
    await store.dispatch('NoteHashtagsStore/addNoteHashtagsForUser', { noteHashtags })
  } catch (error) {
    logger.warn(`The list of tags is not saved yet: ${error}`)
  } finally {
    await store.dispatch('NoteHashtagsStore/clearUpdatedNoteHashtags')
  }
}

/** Rejects when the note has not got into the store. */
export async function saveNote(
  store: RootStore,
  { annotation, data, note, tags }: EditedNote,
): Promise<void> {
  // Made once, so that the note and the list of tags speak of the same ones.
  const noteHashtags = store.getters['NoteHashtagsStore/getBuildedNoteHashtags'](tags).map((tag) =>
    tag.createRawMaterial(),
  )
  void saveHashtags(store, noteHashtags)
  // A type that has not arrived here yet stays the note's own until another one is chosen.
  const isSameType = data.categoryId === annotation?.category
  const categoryId = isSameType ? undefined : data.categoryId || undefined
  const parts = { categoryId, note, noteHashtags }
  await untilInStore(store, () => {
    if (annotation) {
      const locator = new InTextRangeLocator(annotation.start, annotation.end)
      return store.dispatch('AnnotationsStore/processChangeAnnotation', { ...parts, annotation, locator })
    }
    const locator = store.getters['MaterialsStore/getSelectedLocator']
    return store.dispatch('AnnotationsStore/processAddAnnotation', { ...parts, locator })
  })
}
