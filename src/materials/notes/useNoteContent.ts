import { computed, ref, watch } from 'vue'
import { useAppStore } from '@/core/readerStore'
import { getMaterialRange } from '@/materials/marks/getMaterialRange'
import { autosaveDraft, findDraft } from '@/materials/notes/noteDraft'
import { areSameHashtags, type ChosenHashtag } from '@/materials/notes/noteHashtags'
import type { AnnotationMaterial } from '@/materials/records/AnnotationMaterial'

/**
 * The text and the hashtags in the note editor. The user's changes are protected in two ways:
 *
 * - Unsaved changes are stored on the device as a draft. After a reload or a crash, the editor continues with it.
 * - Another device can change the note while the editor is open. Its text and hashtags are shown here, unless the user
 *   has also changed them in this editor.
 *
 * `annotation` is null for a new note on the selected words.
 */
export function useNoteContent(annotation: AnnotationMaterial | null) {
  const { getters } = useAppStore()
  const bookId = getters['OpenParameterStore/getPublicationId']
  const range = annotation ? getMaterialRange(annotation) : getters['MaterialsStore/getSelectedLocator']
  const noteReference = { annotationId: annotation?.id, locator: range?.serialize() ?? '' }

  const draft = findDraft(bookId, noteReference)
  /** Whether the user had changed only the hashtags of an existing note. The stored text can then be newer. */
  const hasOnlyHashtagChanges = annotation !== null && draft?.note === draft?.basis
  const textDraft = hasOnlyHashtagChanges ? null : draft

  const note = ref(textDraft?.note ?? annotation?.note ?? '')
  /** The text before the user's changes. */
  const originalNote = ref(textDraft?.basis ?? annotation?.note ?? '')
  const isTextUnsaved = (): boolean => note.value !== originalNote.value

  const hashtags = ref<ChosenHashtag[]>(draft?.tags ?? annotation?.noteHashtags ?? [])
  const originalHashtags = ref<ChosenHashtag[]>(annotation?.noteHashtags ?? [])
  const areHashtagsUnsaved = (): boolean => !areSameHashtags(hashtags.value, originalHashtags.value)

  const isUnsaved = (): boolean => isTextUnsaved() || areHashtagsUnsaved()

  /** The annotation as it is stored now, with the changes of other devices. */
  const storedAnnotation = computed(() => {
    if (!annotation) return null
    const blockAnnotations =
      getters['AnnotationsStore/getAllPublicationAnnotation'](bookId)[annotation.blockId]
    return blockAnnotations?.find(({ id }) => id === annotation.id) ?? annotation
  })
  watch(storedAnnotation, (now, before) => {
    if (!now || !before) return
    if (!isTextUnsaved()) note.value = originalNote.value = now.note
    if (!areHashtagsUnsaved()) hashtags.value = originalHashtags.value = now.noteHashtags
  })

  /** Returns the text to save. If another device has also changed the text, its version is added at the end. */
  function mergeTexts(): string {
    const storedNote = storedAnnotation.value?.note ?? ''
    const isChangedElsewhere = storedNote !== originalNote.value && storedNote !== note.value
    return isChangedElsewhere ? note.value + storedNote : note.value
  }

  const discardDraft = autosaveDraft(bookId, () => {
    if (!isUnsaved()) return null
    const { categoryId } = getters['AnnotationsStore/getEditingAnnotationData']
    return { ...noteReference, basis: originalNote.value, note: note.value, tags: hashtags.value, categoryId }
  })

  return {
    note,
    hashtags,
    storedAnnotation,
    /** The category in the draft. Undefined if there is no draft. */
    draftCategoryId: draft?.categoryId,
    isUnsaved,
    mergeTexts,
    /** Must be called before the editor is closed without saving. */
    discardDraft,
  }
}
