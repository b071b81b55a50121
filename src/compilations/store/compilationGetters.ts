import { sample } from 'es-toolkit'
import {
  type CompilationDetails,
  type CompilationView,
  createCompilationView,
} from '@/compilations/CompilationView'
import {
  type ExcerptOrSection,
  isExcerpt,
  isSection,
  type SectionItem,
} from '@/compilations/items/ExcerptOrSection'
import { computeAudioDuration } from '@/compilations/items/itemAlignment'
import { hasChanges } from '@/compilations/requests/savedChanges'
import type { CompilationsState } from '@/compilations/store/CompilationsState'
import { getShownText, getItemIndex } from '@/compilations/store/readingGetters'
import type { ReadStore } from '@/core/readerStore'
import type { CompilationDocument } from '@/data/documents/UserDocuments'
import type { CompilationMeta } from '@/library/records/PublicationMeta'
import type { CompilationSelection } from '@/reader/publication/CompilationSelection'
import { buildTextLink } from '@/reader/text/buildTextLink'

type State = CompilationsState

/** Identifies an item of the open compilation. */
export interface ItemKey {
  compilationId: string
  paraId: string
}

export interface SectionEntry {
  section: SectionItem
  /** Position among all items, from 0. */
  index: number
  /** The number of excerpts in the section. */
  selectionsNum: number
}

const findItem = (state: State, paraId: string): ExcerptOrSection | undefined =>
  getShownText(state).selections[getItemIndex(paraId)]

/**
 * Getters for lists of compilations, menus, popups and edit mode. The store contains the items of only one compilation,
 * so the getters for items ignore `_compilationId`.
 *
 * In edit mode, `getSections` and the getters that call `findItem` use the edited items, which the reader shows. All
 * others use the saved ones.
 */
export const compilationGetters = {
  // These two getters do the same.
  isEditMode: ({ isEditMode }: State): boolean => isEditMode,
  getIsEditMode: ({ isEditMode }: State): boolean => isEditMode,
  /** Whether the user has unsaved changes in edit mode. */
  isEdited: (state: State): boolean => state.isEditMode && hasChanges(state),
  getEditMeta: ({ editContext }: State): CompilationMeta | null => editContext.meta,
  getSections: (state: State): SectionEntry[] => {
    const { selections } = getShownText(state)
    const sections = selections.flatMap((section, index) => (isSection(section) ? [{ section, index }] : []))
    return sections.map(({ section, index }, position) => {
      const end = sections[position + 1]?.index ?? selections.length
      return { section, index, selectionsNum: end - index - 1 }
    })
  },
  getCompilationView:
    (_state: State) =>
    (record: CompilationDetails): CompilationView =>
      createCompilationView(record),
  isCurrentCompilationEmpty: ({ selections }: State): boolean => selections.length === 0,

  /** Returns "" if the server has no such cover. */
  getCompilationCoverUrl:
    (_state: State, store: ReadStore) =>
    (fileName: string): string => {
      const cover = store.getters['LibraryStore/getCompilationCoversList'].find(
        (entry) => entry.fileName === fileName,
      )
      if (!cover) return ''
      const { serverUrl } = store.getters['ContextStore/contextGetter']
      return `${serverUrl.replace(/\/+$/, '')}/${cover.relativePath.replace(/^\/+/, '')}`
    },
  getRandomCoverFileName: (_state: State, store: ReadStore) => (): string | undefined => {
    const covers = store.getters['LibraryStore/getCompilationCoversList']
    return covers.length ? sample(covers).fileName : undefined
  },
  /** Returns a link to the excerpt in its book. */
  getSelectionLinkToShare:
    (state: State, store: ReadStore) =>
    ({ paraId }: ItemKey): string | null => {
      const item = findItem(state, paraId)
      if (!isExcerpt(item)) return null
      return buildTextLink({
        clientUrl: store.getters['ContextStore/getClientReaderUrl'],
        identifier: item.publication.slug || item.publication.id || '',
        userId: store.getters['UserStore/getPublicUserId'],
        brand: store.getters['ContextStore/brand'],
        locator: item.locator,
        blockIds: [item.blockId, item.blockId],
      })
    },

  // The application does not use the getters below at present.
  getSelections: (state: State) => (): readonly ExcerptOrSection[] => state.selections,
  getSelectionByParaId:
    (state: State) =>
    (_compilationId: string, paraId: string): ExcerptOrSection | undefined =>
      findItem(state, paraId),
  getSelectionIdByParaId:
    (state: State) =>
    (_compilationId: string, paraId: string): string | undefined =>
      findItem(state, paraId)?._id,
  getSectionTitleByParaId:
    (state: State) =>
    (_compilationId: string, paraId: string): string | undefined => {
      const item = findItem(state, paraId)
      return isSection(item) ? item.title : undefined
    },
  getFullCompilationData:
    ({ compilations, selections }: State) =>
    (
      compilationId: string,
    ): { compilation: CompilationDocument | undefined; selections: readonly ExcerptOrSection[] } => ({
      compilation: compilations[compilationId],
      selections,
    }),
  /** Like `getCompilationView`, but finds the compilation in this store, and also passes on its items. */
  getCompilationInfoView:
    ({ compilations, selections }: State) =>
    (compilationId: string): CompilationView | null => {
      const compilation = compilations[compilationId]
      return compilation ? createCompilationView({ ...compilation, id: compilation._id }, selections) : null
    },
  getCompilationDuration:
    ({ selections }: State) =>
    (_compilationId: string): number =>
      computeAudioDuration(selections.filter(isExcerpt)),
  hasAudio:
    ({ selections }: State) =>
    (_compilationId: string): boolean =>
      selections.some((item) => isExcerpt(item) && Boolean(item.audio)),
  canBeEdited:
    ({ compilations }: State, store: ReadStore) =>
    (compilationId: string): boolean => {
      const compilation = compilations[compilationId]
      if (!compilation) return false
      return !compilation.isShared || compilation.authorId === store.getters['UserStore/getUserId']
    },
  /**
   * Returns the position for a copy of the item. The copy of the last item is inserted before it, which gives the same
   * result as after it.
   */
  getNextSelectionIndex:
    ({ selections }: State) =>
    (_compilationId: string, paraId: string): number =>
      Math.min(getItemIndex(paraId) + 1, selections.length - 1),
  /** Returns the data for a copy of an excerpt. Undefined for a section, or if the position in the book is unknown. */
  getCopySelectionQueryByParaId:
    (state: State) =>
    (_compilationId: string, paraId: string): CompilationSelection | undefined => {
      const item = findItem(state, paraId)
      if (!isExcerpt(item) || !item.locator) return undefined
      const { locator, location, audio, content, wordsCount, language, alignment, publication } = item
      return {
        locator,
        location,
        audio,
        content,
        wordsCount,
        language,
        alignment,
        publication: publication as CompilationSelection['publication'],
        type: 'Selection',
      }
    },
}
