import { isExcerpt } from '@/compilations/items/ExcerptOrSection'
import { type CompilationView, createCompilationView } from '@/compilations/CompilationView'
import type { CompilationsState, CompilationText } from '@/compilations/store/CompilationsState'
import { AppPictures } from '@/controls/pictures/AppPictures'
import { Brands, type Brand } from '@/core/constants/application/Brands'
import type { CoverSize } from '@/core/constants/files/CoverSizes'
import type { ReadStore } from '@/core/readerStore'
import { type BookItemPosition, createBookItemPosition } from '@/library/records/createBookItemPosition'
import { createCompilationMetaView } from '@/library/records/createCompilationMetaView'
import type { CompilationMeta } from '@/library/records/PublicationMeta'
import type { CompilationMetaView } from '@/library/records/PublicationMetaView'
import type { ParagraphItem } from '@/reader/publication/ContentIndexEntry'
import type { AlignmentIndexEntry, ParagraphAlignment } from '@/reader/publication/ParagraphAlignment'
import { ParagraphLocator, type PublicationLocator } from '@/reader/text/LocatorModel'

type State = CompilationsState

/** Returns the items that the reader shows. In edit mode, these are the edited ones. */
export const getShownText = ({ isEditMode, editContext, ...text }: State): CompilationText =>
  isEditMode ? editContext : text

/** Returns the index of an item, from 0. The paragraph ids of a compilation are numbered from 1. */
export const getItemIndex = (paraId: string): number => Number(/\d+$/.exec(paraId)?.[0] ?? 0) - 1

const getParaNumber = (locator: PublicationLocator): number =>
  locator instanceof ParagraphLocator ? locator._paragraphNumber : 0

/**
 * The getters that every type store must have. `PublicationTypeStore` explains them.
 *
 * In edit mode, `getParagraphItems` and `isElementVoiced` use the edited items, because the reader renders each
 * paragraph with them. All others use the saved items, so `getTotalParagraphItems` can differ from the length of
 * `getParagraphItems`. Most of them are needed for the narration and the user's progress, which both pause in edit
 * mode.
 */
export const readingGetters = {
  isCompactData: (_state: State): boolean => false,
  getMeta: (state: State) => (): CompilationMeta | null => state.meta,
  getMetaView: (state: State) => (): CompilationMetaView | null =>
    state.meta && createCompilationMetaView(state.meta),
  getBookInfoView: (state: State) => (): CompilationView | null => {
    const compilation = state.compilations[state.meta?.id ?? '']
    return compilation
      ? createCompilationView({ ...compilation, id: compilation._id }, state.selections)
      : null
  },
  getBookLanguage: (state: State): string | undefined => state.meta?.language,
  isCollectionOpen: (_state: State): boolean => false,
  getPublicationStyleClassName:
    ({ isEditMode }: State) =>
    (_publicationId: string, brand: Brand | ''): string[] => [
      `${brand}-book-styles`,
      'compilation-book',
      isEditMode ? 'compilation-edit' : '',
    ],
  getBookItemPosition:
    (_state: State) =>
    (_publicationId: string): BookItemPosition =>
      createBookItemPosition(),
  createCoverPath:
    (_state: State, store: ReadStore) =>
    async (compilationId: string, _size: CoverSize): Promise<string> => {
      const record = store.getters['LibraryStore/getPublicationById'](compilationId)
      if (record?.coverFileName) {
        return store.getters['CompilationsStore/getCompilationCoverUrl'](record.coverFileName)
      }
      if (record?.isShared) return AppPictures.compilationSharedCover73
      if (record?.default) return AppPictures.compilationDefaultCover
      const isQor = store.getters['ContextStore/brand'] === Brands.QOR
      return isQor ? AppPictures.compilationCoverQor : AppPictures.compilationCoverVorla
    },

  getParagraphItems: (state: State): ParagraphItem[] => getShownText(state).content,
  getParagraphsSummary: (state: State) => (): Readonly<Record<string, ParagraphItem>> => state.contentIndex,
  getTotalParagraphItems: (state: State) => (): number => state.content.length,
  contentLength: (state: State): number => state.content.length,
  isContentReady: (state: State): boolean => state.content.length > 0,
  isPublicationHasRtl: (state: State): boolean => state.content.some(({ direction }) => direction === 'rtl'),
  getFirstContentParagraph: (state: State) => (): string => state.content[0]?.id ?? 'para_1',
  getLastContentParagraph: (state: State) => (): string | null => state.content.at(-1)?.id ?? null,
  getParaIdByIndex:
    ({ content }: State) =>
    (_publicationId: string, index: number): string | null =>
      (content[index] ?? content.at(-1))?.id ?? null,
  getNextParaId:
    ({ content, contentIndex }: State) =>
    (paraId: string): string => {
      const paragraph = contentIndex[paraId]
      return (paragraph && content[paragraph.index + 1]?.id) ?? ''
    },
  getParaIdFromStartToEnd:
    ({ content }: State) =>
    (startParaId: string, endParaId: string): string[] => {
      if (!startParaId || !endParaId) return []
      // A start after the last paragraph counts as the last paragraph.
      const startIndex = Math.min(getItemIndex(startParaId), content.length - 1)
      return content.slice(startIndex, getItemIndex(endParaId) + 1).map(({ id }) => id)
    },
  /** Returns the number of the paragraph halfway between two positions, whose progress the toolbar shows. */
  getMiddleParaIdNum:
    (_state: State) =>
    (start: PublicationLocator, end: PublicationLocator): number =>
      Math.floor((getParaNumber(start) + getParaNumber(end)) / 2),
  getBookIdByParaId:
    ({ selections }: State) =>
    (paraId: string): string | null => {
      const item = selections[getItemIndex(paraId)]
      return (isExcerpt(item) && item.publication.id) || null
    },

  /** Returns the id that the paragraph has in its book, because the audio of the book is stored under this id. */
  getAudioParaId:
    ({ selections }: State) =>
    (paraId: string): string => {
      const item = selections[getItemIndex(paraId)]
      return (isExcerpt(item) && item.locator?.startLocator.prefixedParagraphId) || ''
    },
  isElementVoiced:
    (state: State) =>
    (_publicationId: string, paraId: string): boolean =>
      paraId in getShownText(state).alignmentIndexMap,
  getNextVoicedParaId:
    ({ content, alignmentIndexMap }: State) =>
    (_publicationId: string, paraId: string): string | null =>
      content.slice(getItemIndex(paraId) + 1).find(({ id }) => id in alignmentIndexMap)?.id ?? null,
  getFirstAudioParagraph: (state: State) => (): string => Object.keys(state.alignmentIndexMap)[0] ?? '',
  getParagraphAlignment:
    (state: State) =>
    (_publicationId: string, paraId: string): ParagraphAlignment | undefined =>
      state.alignment[paraId],
  getAlignment: (state: State): Readonly<Record<string, ParagraphAlignment>> => state.alignment,
  getAlignmentIndexMap: (state: State): Readonly<Record<string, AlignmentIndexEntry>> =>
    state.alignmentIndexMap,
  getAudioLinks: (state: State) => (): Readonly<Record<string, string>> => state.audioLinks,
  getPauseMsByParaId:
    (_state: State) =>
    (_paraId: string): number =>
      0,
  hasPauseMap: (_state: State): boolean => false,
  isAudioReady: (state: State) => (): boolean => Object.keys(state.alignmentIndexMap).length > 0,
  /** Returns the state fields that keep their values when another publication is opened. Compilations have none. */
  getExcludeInitProps: (_state: State): string[] => [],
}
