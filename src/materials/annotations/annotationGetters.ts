import { createFieldAccessors } from '@/core/createFieldAccessors'
import type { ReadStore } from '@/core/readerStore'
import type { AnnotationsState, AnnotationsByBlock } from '@/materials/annotations/AnnotationsState'
import type { AnnotationMaterial } from '@/materials/records/AnnotationMaterial'
import { getBlockId } from '@/materials/records/blockFinder'
import { createHighlightedQuote } from '@/materials/records/HighlightedQuote'
import { deserialize, InTextRangeLocator } from '@/reader/text/LocatorModel'

interface BlockOfBook {
  bookId: string
  blockId?: string
  paraId?: string
}

const { read } = createFieldAccessors<AnnotationsState>()

const isShown = ({ isDeleted }: AnnotationMaterial): boolean => !isDeleted

const getShownOfPara = (
  { annotations }: AnnotationsState,
  store: ReadStore,
  bookId: string,
  paraId: string,
): AnnotationMaterial[] => {
  const blocks = annotations[bookId]
  return (blocks?.[getBlockId(store, paraId)] ?? blocks?.[paraId] ?? []).filter(isShown)
}

export const annotationGetters = {
  getPublicationAnnotation:
    ({ annotations }: AnnotationsState) =>
    (bookId: string): AnnotationsByBlock =>
      Object.fromEntries(
        Object.entries(annotations[bookId] ?? {}).map(([blockId, list]) => [blockId, list.filter(isShown)]),
      ),
  getAllPublicationAnnotation:
    ({ annotations }: AnnotationsState) =>
    (bookId: string): AnnotationsByBlock =>
      annotations[bookId] ?? {},
  getFlattenedAnnListViews:
    ({ annotations }: AnnotationsState) =>
    (bookId: string): AnnotationMaterial[] =>
      Object.values(annotations[bookId] ?? {})
        .flat()
        .filter(isShown)
        .sort((one, other) => one.start.compareTo(other.start))
        .map((annotation) => annotation.createAnnotationView(bookId)),
  getPlayingAnnId:
    ({ playingAnnId }: AnnotationsState) =>
    (): string =>
      playingAnnId,
  getAnnsByBlockId:
    (state: AnnotationsState, store: ReadStore) =>
    (locator: InTextRangeLocator | null | undefined, bookId: string): AnnotationMaterial[] =>
      locator ? getShownOfPara(state, store, bookId, locator.startLocator.prefixedParagraphId) : [],
  /** The one annotation of exactly these words. */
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
  /** The annotations that start where the locator starts. Asked for every spoken word. */
  annotationsIdsByLocator:
    (state: AnnotationsState, store: ReadStore) =>
    (locator: string | null | undefined, bookId: string): string[] => {
      const range = locator && deserialize(locator)
      if (!(range instanceof InTextRangeLocator)) return []
      const { startLocator } = range
      return getShownOfPara(state, store, bookId, startLocator.prefixedParagraphId)
        .filter(({ start }) => start.compareTo(startLocator) === 0)
        .map(({ id }) => id)
    },
  getHighlightedQuoteData: () => createHighlightedQuote,
  getAnnotationViewsByBlockId:
    ({ annotations }: AnnotationsState) =>
    ({ bookId, blockId = '', paraId = '' }: BlockOfBook): AnnotationMaterial[] =>
      (annotations[bookId]?.[blockId] ?? annotations[bookId]?.[paraId] ?? [])
        .filter(isShown)
        .map((annotation) => annotation.createAnnotationView(bookId)),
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
        ?.find((annotation) => annotation.id === annId && isShown(annotation))
        ?.createAnnotationView(bookId) ?? {},
  getActiveChipsData: read('activeChipsData'),
  getEditingAnnotationData: read('editingAnnotationData'),
  getEditingAnnotationShowCommentIcon: read('editingAnnotationShowCommentIcon'),
  getEditingAnnotationShowTagIcon: read('editingAnnotationShowTagIcon'),
}
