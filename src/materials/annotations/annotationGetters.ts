import { createFieldAccessors } from '@/core/createFieldAccessors'
import type { ReadStore } from '@/core/readerStore'
import type { AnnotationsState, AnnotationsByBlock } from '@/materials/annotations/AnnotationsState'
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

/** Looks for the block id first, and then for the paragraph id, because not every paragraph has a block id. */
const listParagraphAnnotations = (
  { annotations }: AnnotationsState,
  store: ReadStore,
  bookId: string,
  paraId: string,
): AnnotationMaterial[] => {
  const blocks = annotations[bookId]
  return (blocks?.[getBlockId(store, paraId)] ?? blocks?.[paraId] ?? []).filter(isNotDeleted)
}

/** Getters of `AnnotationsStore`. Those with "View" in their names return copies of the annotations. */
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
    (locator: InTextRangeLocator | null | undefined, bookId: string): AnnotationMaterial[] =>
      locator ? listParagraphAnnotations(state, store, bookId, locator.startLocator.prefixedParagraphId) : [],
  /** Returns the annotation of exactly these words, or null if there is none or more than one. */
  getAnnotationFullSelectedByLocator:
    (_state: AnnotationsState, store: ReadStore) =>
    (locator: InTextRangeLocator | null | undefined, bookId: string): AnnotationMaterial | null => {
      if (!locator?.startLocator.equalsByBasis(locator.endLocator)) return null
      const [found, ...others] = store.getters['AnnotationsStore/getAnnsByBlockId'](locator, bookId).filter(
        ({ start, end }) =>
          start.logicalCharOffset === locator.startLocator.logicalCharOffset &&
          end.logicalCharOffset === locator.endLocator.logicalCharOffset,
      )
      return found && !others.length ? found : null
    },
  /** Returns the ids of the annotations that start where the locator starts. Called for every spoken word. */
  annotationsIdsByLocator:
    (state: AnnotationsState, store: ReadStore) =>
    (locator: string | null | undefined, bookId: string): string[] => {
      const range = locator && deserialize(locator)
      if (!(range instanceof InTextRangeLocator)) return []
      const { startLocator } = range
      return listParagraphAnnotations(state, store, bookId, startLocator.prefixedParagraphId)
        .filter(({ start }) => start.compareTo(startLocator) === 0)
        .map(({ id }) => id)
    },
  getHighlightedQuoteData: () => createHighlightedQuote,
  /** Looks for the block id first, and then for the paragraph id. */
  getAnnotationViewsByBlockId:
    ({ annotations }: AnnotationsState) =>
    ({ bookId, blockId = '', paraId = '' }: BookBlock): AnnotationMaterial[] =>
      (annotations[bookId]?.[blockId] ?? annotations[bookId]?.[paraId] ?? [])
        .filter(isNotDeleted)
        .map((annotation) => annotation.createAnnotationView(bookId)),
  /** Returns an empty object if the annotation does not exist or was deleted. */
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
