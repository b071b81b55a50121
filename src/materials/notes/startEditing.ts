import { getLogger } from '@/core/logging/Logger'
import type { AppStore } from '@/core/readerStore'
import type { EditingAnnotation } from '@/materials/annotations/AnnotationsState'
import type { HighlightedQuote } from '@/materials/annotations/HighlightedQuote'
import type { AnnotationMaterial } from '@/materials/records/AnnotationMaterial'

const logger = getLogger('CreateAnnotationPopup')

/** A note whose passage cannot be read is edited all the same. */
async function readQuote(
  store: AppStore,
  materialItem: AnnotationMaterial,
): Promise<Partial<HighlightedQuote>> {
  const bookId = store.getters['OpenParameterStore/getPublicationId']
  try {
    return await store.dispatch('MaterialsStore/getHighlightedQuote', { bookId, materialItem })
  } catch (error) {
    logger.warn(`The passage of the note cannot be read: ${error}`)
    return { text: '' }
  }
}

function readSelectedText({ getters }: AppStore): string {
  const locator = getters['MaterialsStore/getSelectedLocator']
  return locator ? getters['BookStore/getTextWithContextByLocators'](locator).text : ''
}

/** Puts into the store what the note editor works on: the annotation, or a new one of the type used last. */
export async function startEditing(store: AppStore, annotation: AnnotationMaterial | null): Promise<void> {
  const { getters } = store
  const [lastUsed] = getters['CategoriesStore/getShownCategories']
  const data: EditingAnnotation = annotation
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
        highlightedQuote: { text: readSelectedText(store) },
      }
  await store.dispatch('AnnotationsStore/changeEditingAnnotationData', data)
}
