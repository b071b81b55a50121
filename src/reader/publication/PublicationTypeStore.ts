import type { TocEntry } from '@/assets/BookMetaFile'
import type { Brand } from '@/core/constants/application/Brands'
import type { CoverSize } from '@/core/constants/files/CoverSizes'
import type { StoreModule } from '@/core/store'
import type { BookSeo } from '@/library/records/BookSeo'
import type { BookItemPosition } from '@/library/records/createBookItemPosition'
import type { PublicationMeta } from '@/library/records/PublicationMeta'
import type { PublicationMetaView } from '@/library/records/PublicationMetaView'
import type { ParagraphItem } from '@/reader/publication/ContentIndexEntry'
import type { ContentRequest } from '@/reader/publication/ContentRequest'
import type { AlignmentIndexEntry, ParagraphAlignment } from '@/reader/publication/ParagraphAlignment'
import type { PublicationLocator } from '@/reader/text/LocatorModel'

/** The details of the open publication that panels and menus show. */
export interface PublicationInfoView {
  id: string
  toc: TocEntry[]
  /** Only set for books. */
  name?: string
  /** Only set for compilations. */
  title?: string
}

/**
 * The getters that each type store must have, because `PublicationStore` uses or forwards them. Most ignore
 * `publicationId`, because a type store contains only the open publication.
 */
export interface TypeStoreGetters {
  getMeta: (publicationId?: string) => PublicationMeta | null
  getMetaView: (publicationId?: string) => PublicationMetaView | null
  getBookInfoView: () => PublicationInfoView | null
  getBookLanguage: string | undefined
  isCollectionOpen: boolean
  getBookItemPosition: (publicationId: string) => BookItemPosition
  createCoverPath: (publicationId: string, size: CoverSize) => Promise<string>
  getPublicationStyleClassName: (publicationId: string, brand: Brand | '') => string[]

  getParagraphItems: ParagraphItem[]
  getParagraphsSummary: (publicationId?: string) => Readonly<Record<string, ParagraphItem>>
  /** Returns the number of paragraphs, like `contentLength`. */
  getTotalParagraphItems: (publicationId?: string) => number
  /** The number of paragraphs. */
  contentLength: number
  isContentReady: boolean
  isPublicationHasRtl: boolean
  /** Whether `compactStore` has removed paragraphs. */
  isCompactData: boolean
  getFirstContentParagraph: (publicationId?: string) => string
  getLastContentParagraph: (publicationId?: string) => string | null
  /** Returns the last paragraph if the index is too large. */
  getParaIdByIndex: (publicationId: string, index: number) => string | null
  /** Returns "" for the last paragraph. */
  getNextParaId: (paraId: string) => string
  getParaIdFromStartToEnd: (startParaId: string, endParaId: string) => string[]
  /** Returns the number in the id of the paragraph that is halfway between two positions. */
  getMiddleParaIdNum: (start: PublicationLocator, end: PublicationLocator) => number
  /** Returns the book that contains the paragraph. In a compilation, this can be another book for each excerpt. */
  getBookIdByParaId: (paraId: string) => string | null

  /** Whether the paragraph is narrated. */
  isElementVoiced: (publicationId: string, paraId: string) => boolean
  getNextVoicedParaId: (publicationId: string, paraId: string) => string | null
  getFirstAudioParagraph: () => string
  getParagraphAlignment: (publicationId: string, paraId: string) => ParagraphAlignment | undefined
  getAlignment: Readonly<Record<string, ParagraphAlignment>>
  getAlignmentIndexMap: Readonly<Record<string, AlignmentIndexEntry>>
  getAudioLinks: () => Readonly<Record<string, string>>
  /** Returns the id under which the paragraph's audio is stored. It only differs from `paraId` in compilations. */
  getAudioParaId: (paraId: string) => string
  /** Returns the length of the narrator's pause after the paragraph, in ms. */
  getPauseMsByParaId: (paraId: string) => number
  /** Only used as a condition. `BookStore` returns the number of entries. */
  hasPauseMap: number | boolean
  isAudioReady: () => boolean

  /** The state fields that keep their values when another publication is opened. */
  getExcludeInitProps: string[]
}

/** The actions that each type store must have, because `PublicationStore` forwards them. */
export interface TypeStoreActions {
  readMeta: (publicationId: string) => PublicationMeta | null
  fetchBookSeo: (publicationId: string) => BookSeo | null
  /** Saves the changes of edit mode. Books have none. */
  saveMetaData: (data: { compilationId: string }) => void
  /** Loads the list of paragraphs. In a compilation, it contains their text. In a book, the next action loads that. */
  initPublicationContent: (payload: { publicationId: string }) => void
  /** Loads the text of some paragraphs. */
  getContentByContentRequest: (request: ContentRequest) => void
  /** Removes the paragraphs that are not between the two indexes. */
  compactStore: (bounds: { contentStatIndex: number; contentEndIndex: number }) => void
  /** Loads the list of narrated paragraphs. For a book, `getBookAlignmentByContentRequest` loads their word times. */
  initPublicationAudio: (payload: { publicationId: string }) => void
  /** Loads the word times of some paragraphs. */
  getBookAlignmentByContentRequest: (request: ContentRequest) => unknown
  /** Returns the URL for an `<audio>` element. If it is a blob URL, the caller must revoke it. */
  getAudioSourceLink: (payload: { publicationId: string; paraId: string }) => string
  /** Resets the state, except for these fields. */
  destroyPublicationState: (keptFields: string[]) => void
}

/** A type store: the store module for books or for compilations. */
export interface PublicationTypeStore extends StoreModule {
  getters: StoreModule['getters'] & {
    [K in keyof TypeStoreGetters]: (...args: never[]) => TypeStoreGetters[K]
  }
  actions: StoreModule['actions'] & {
    [K in keyof TypeStoreActions]: (
      store: never,
      ...payload: Parameters<TypeStoreActions[K]>
    ) => Promise<ReturnType<TypeStoreActions[K]>>
  }
}

export type TypeStoreName = 'BookStore' | 'CompilationsStore'
