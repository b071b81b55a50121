import { getLogger } from '@/core/logging/Logger'
import type { AppStore } from '@/core/readerStore'
import type { NoteEditorData } from '@/materials/annotations/AnnotationsState'
import type { AnnotationMaterial } from '@/materials/records/AnnotationMaterial'
import type { HighlightedQuote, QuotedMaterial } from '@/materials/records/HighlightedQuote'

const logger = getLogger('CreateAnnotationPopup')

/** A note whose passage cannot be read is edited all the same. */
async function readQuote(store: AppStore, materialItem: QuotedMaterial): Promise<Partial<HighlightedQuote>> {
  const bookId = store.getters['OpenParameterStore/getPublicationId']
  try {
    return await store.dispatch('MaterialsStore/getHighlightedQuote', { bookId, materialItem })
  } catch (error) {
    logger.warn(`The passage of the note cannot be read: ${error}`)
    return { text: '' }
  }
}

async function readSelection(store: AppStore): Promise<Partial<HighlightedQuote>> {
  const locator = store.getters['MaterialsStore/getSelectedLocator']
  if (!locator) return { text: '' }
  const paragraphId = locator.startLocator.prefixedParagraphId
  const { text } = store.getters['BookStore/getTextWithContextByLocators'](locator)
  // A note that goes on after a reload may lie far from where the book has opened.
  if (!text) return readQuote(store, { locator, paragraphId })
  return { text, dir: store.getters['BookStore/getParaDirection'](paragraphId) }
}

/** Puts into the store what the note editor works on: the annotation, or a new one of the type used last. */
export async function loadNoteEditorData(
  store: AppStore,
  annotation: AnnotationMaterial | null,
): Promise<void> {
  const { getters } = store
  const [lastUsed] = getters['CategoriesStore/getShownCategories']
  const data: NoteEditorData = annotation
    ? {
        ...annotation,
        categoryId: annotation.category,
        category: getters['CategoriesStore/getCategoryById'](annotation.category),
        highlightedQuote: await readQuote(store, annotation),
      }
    : {
        ...getters['AnnotationsStore/getEditingAnnotationData'],
        categoryId: lastUsed?.id ?? '',
        category: lastUsed ?? '',
        highlightedQuote: await readSelection(store),
      }
  await store.dispatch('AnnotationsStore/changeEditingAnnotationData', data)
}
