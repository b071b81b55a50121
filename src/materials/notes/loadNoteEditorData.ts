import { getLogger } from '@/core/logging/Logger'
import type { AppStore } from '@/core/readerStore'
import type { NoteEditorData } from '@/materials/annotations/AnnotationsState'
import type { AnnotationMaterial } from '@/materials/records/AnnotationMaterial'
import type { HighlightedQuote, QuotedMaterial } from '@/materials/records/HighlightedQuote'

const logger = getLogger('CreateAnnotationPopup')

/** Returns the annotated words. The text is empty if they cannot be loaded, so that the note can still be edited. */
async function loadQuote(store: AppStore, materialItem: QuotedMaterial): Promise<Partial<HighlightedQuote>> {
  const bookId = store.getters['OpenParameterStore/getPublicationId']
  try {
    return await store.dispatch('MaterialsStore/getHighlightedQuote', { bookId, materialItem })
  } catch (error) {
    logger.warn(`The annotated text of the note was not loaded: ${error}`)
    return { text: '' }
  }
}

async function loadSelectedQuote(store: AppStore): Promise<Partial<HighlightedQuote>> {
  const locator = store.getters['MaterialsStore/getSelectedLocator']
  if (!locator) return { text: '' }
  const paragraphId = locator.startLocator.prefixedParagraphId
  const { text } = store.getters['BookStore/getTextWithContextByLocators'](locator)
  // The paragraph of a reopened draft may not be loaded yet, because the book can open at another position.
  if (!text) return loadQuote(store, { locator, paragraphId })
  return { text, dir: store.getters['BookStore/getParaDirection'](paragraphId) }
}

/**
 * Sets the data of the note editor in the store. A new note gets the category that was used last, which is the first in
 * the store. In this data, `category` is the category itself. In an annotation, it is an id.
 */
export async function loadNoteEditorData(
  store: AppStore,
  annotation: AnnotationMaterial | null,
): Promise<void> {
  const { getters } = store
  const [lastUsedCategory] = getters['CategoriesStore/getShownCategories']
  const data: NoteEditorData = annotation
    ? {
        ...annotation,
        categoryId: annotation.category,
        category: getters['CategoriesStore/getCategoryById'](annotation.category),
        highlightedQuote: await loadQuote(store, annotation),
      }
    : {
        ...getters['AnnotationsStore/getEditingAnnotationData'],
        categoryId: lastUsedCategory?.id ?? '',
        category: lastUsedCategory ?? '',
        highlightedQuote: await loadSelectedQuote(store),
      }
  await store.dispatch('AnnotationsStore/changeEditingAnnotationData', data)
}
