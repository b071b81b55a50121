import { createFieldAccessors } from '@/core/createFieldAccessors'
import type { ReadStore } from '@/core/readerStore'
import type { AnnotationsState, AnnotationsByBlock } from '@/materials/annotations/AnnotationsState'
import { listParagraphAnnotations } from '@/materials/marks/listParagraphAnnotations'
import type { AnnotationMaterial } from '@/materials/records/AnnotationMaterial'
import { getBlockId } from '@/materials/records/blockFinder'
import { createHighlightedQuote } from '@/materials/records/HighlightedQuote'
import { deserialize, InTextRangeLocator } from '@/reader/text/LocatorModel'

interface BookBlock {
  bookId: string
  blockId?: string
  paraId?: string
}

const { read } = createFieldAccessors<AnnotationsState>()

const isNotDeleted = ({ isDeleted }: AnnotationMaterial): boolean => !isDeleted

/**
 * Getters of `AnnotationsStore`. Those with "View" in their names return copies of the annotations, which components
 * can change.
 */
export const annotationGetters = {
  /** Returns the annotations of a book without the deleted ones. */
  getPublicationAnnotation:
    ({ annotations }: AnnotationsState) =>
    (bookId: string): AnnotationsByBlock =>
      Object.fromEntries(
        Object.entries(annotations[bookId] ?? {}).map(([blockId, list]) => [
          blockId,
          list.filter(isNotDeleted),
        ]),
      ),
  /** Returns the annotations of a book, including deleted ones. */
  getAllPublicationAnnotation:
    ({ annotations }: AnnotationsState) =>
    (bookId: string): AnnotationsByBlock =>
      annotations[bookId] ?? {},
  /** Returns copies of all annotations of a book, in the order of the text. */
  getFlattenedAnnListViews:
    ({ annotations }: AnnotationsState) =>
    (bookId: string): AnnotationMaterial[] =>
      Object.values(annotations[bookId] ?? {})
        .flat()
        .filter(isNotDeleted)
        .sort((one, other) => one.start.compareTo(other.start))
        .map((annotation) => annotation.createAnnotationView(bookId)),
  getPlayingAnnId:
    ({ playingAnnId }: AnnotationsState) =>
    (): string =>
      playingAnnId,
  /** Despite its name, expects a locator: returns the annotations of the paragraph in which it starts. */
  getAnnsByBlockId:
    (state: AnnotationsState, store: ReadStore) =>
    (locator: InTextRangeLocator | null | undefined, bookId: string): AnnotationMaterial[] => {
      if (!locator) return []
      const paraId = locator.startLocator.prefixedParagraphId
      return listParagraphAnnotations(state.annotations[bookId], getBlockId(store, paraId), paraId)
    },
  /**
   * Returns the annotation of exactly these words. Returns null if there is none or more than one, or if the words are
   * in several paragraphs.
   */
  getAnnotationFullSelectedByLocator:
    (_state: AnnotationsState, store: ReadStore) =>
    (locator: InTextRangeLocator | null | undefined, bookId: string): AnnotationMaterial | null => {
      if (!locator?.startLocator.equalsByBasis(locator.endLocator)) return null
      const matches = store.getters['AnnotationsStore/getAnnsByBlockId'](locator, bookId).filter(
        ({ start, end }) =>
          start.logicalCharOffset === locator.startLocator.logicalCharOffset &&
          end.logicalCharOffset === locator.endLocator.logicalCharOffset,
      )
      return matches.length === 1 ? matches[0]! : null
    },
  /** Returns the ids of the annotations that start where the locator starts. Called for every spoken word. */
  annotationsIdsByLocator:
    (state: AnnotationsState, store: ReadStore) =>
    (locator: string | null | undefined, bookId: string): string[] => {
      const range = locator && deserialize(locator)
      if (!(range instanceof InTextRangeLocator)) return []
      const { startLocator } = range
      const paraId = startLocator.prefixedParagraphId
      return listParagraphAnnotations(state.annotations[bookId], getBlockId(store, paraId), paraId)
        .filter(({ start }) => start.compareTo(startLocator) === 0)
        .map(({ id }) => id)
    },
  /** Returns a function that cuts the words of an annotation or bookmark out of the text of its paragraph. */
  getHighlightedQuoteData: () => createHighlightedQuote,
  getAnnotationViewsByBlockId:
    ({ annotations }: AnnotationsState) =>
    ({ bookId, blockId = '', paraId = '' }: BookBlock): AnnotationMaterial[] =>
      listParagraphAnnotations(annotations[bookId], blockId, paraId).map((annotation) =>
        annotation.createAnnotationView(bookId),
      ),
  /** Returns an empty object if the annotation does not exist or was deleted. Not used at present. */
  getAnnotationViewById:
    ({ annotations }: AnnotationsState) =>
    ({
      bookId,
      blockId,
      annId,
    }: {
      bookId: string
      blockId: string
      annId: string
    }): Partial<AnnotationMaterial> =>
      annotations[bookId]?.[blockId]
        ?.find((annotation) => annotation.id === annId && isNotDeleted(annotation))
        ?.createAnnotationView(bookId) ?? {},
  getActiveChipsData: read('activeChipsData'),
  getEditingAnnotationData: read('editingAnnotationData'),
  getEditingAnnotationShowCommentIcon: read('editingAnnotationShowCommentIcon'),
  getEditingAnnotationShowTagIcon: read('editingAnnotationShowTagIcon'),
}
