import { computed, onMounted, type Ref, ref, watch } from 'vue'
import { getLogger } from '@/core/logging/Logger'
import { useAppStore } from '@/core/readerStore'
import { loadNoteEditorData } from '@/materials/notes/loadNoteEditorData'
import type { AnnotationCategory } from '@/materials/records/AnnotationCategory'
import type { AnnotationMaterial } from '@/materials/records/AnnotationMaterial'

const logger = getLogger('CreateAnnotationPopup')

/**
 * The category in the note editor. It is in the store, together with the data of the chip at the top, because
 * `TagsPopup` changes it there. It also changes when the category is deleted, or when another device chooses another
 * one for this note.
 *
 * `annotation` is the note when the editor opened, and `storedAnnotation` the note as it is now. Both are null for a
 * new note. `draftCategoryId` is the category that the user had chosen before the page was closed or reloaded.
 */
export function useNoteCategory(
  annotation: AnnotationMaterial | null,
  storedAnnotation: Readonly<Ref<AnnotationMaterial | null>>,
  draftCategoryId: number | '' | undefined,
) {
  const store = useAppStore()
  const { getters } = store
  const data = computed(() => getters['AnnotationsStore/getEditingAnnotationData'])
  /** True when `data` is loaded. */
  const isReady = ref(false)
  const shownCategories = computed(() => getters['CategoriesStore/getShownCategories'])
  /** The user can rename the category while the editor is open, so the name in `data` can be outdated. */
  const category = computed(
    () => shownCategories.value.find(({ id }) => id === data.value.categoryId) ?? data.value.category,
  )

  function setCategory(id: number): void {
    void store.dispatch('AnnotationsStore/changeEditingAnnotationData', {
      ...data.value,
      category: getters['CategoriesStore/getCategoryById'](id),
      categoryId: id,
    })
  }

  async function initEditor(): Promise<void> {
    if (!shownCategories.value.length) {
      logger.error('Init create annotation popup failed: no categories')
      return
    }
    await loadNoteEditorData(store, annotation)
    if (shownCategories.value.some(({ id }) => id === draftCategoryId)) setCategory(Number(draftCategoryId))
    isReady.value = true
  }

  /**
   * If the chosen category was deleted, chooses another one: for an existing note the default category, to which
   * `DeleteTagPopup` moves it, and for a new note the one that was used last.
   */
  function replaceDeletedCategory(categories: AnnotationCategory[], before: AnnotationCategory[]): void {
    const isChosen = ({ id }: AnnotationCategory): boolean => id === data.value.categoryId
    const isDeleted = before.some(isChosen) && !categories.some(isChosen)
    const [lastUsed] = categories
    if (!isDeleted || !lastUsed) return
    setCategory(annotation ? getters['CategoriesStore/getDefaultCategory'].id : lastUsed.id)
  }

  onMounted(initEditor)
  watch(shownCategories, (categories, before) => {
    // The categories were not loaded yet when the editor was opened. The promise is returned, so that Vue handles
    // errors.
    if (!isReady.value) return initEditor()
    return replaceDeletedCategory(categories, before)
  })
  // Shows the category that another device has chosen, unless the user has chosen one here.
  watch(storedAnnotation, (now, before) => {
    if (now && before && data.value.categoryId === before.category) setCategory(now.category)
  })

  return { data, isReady, category }
}
