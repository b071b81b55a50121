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

/** What panels and menus show of the open publication. */
export interface PublicationInfoView {
  id: string
  toc: TocEntry[]
  /** Of a book. */
  name?: string
  /** Of a compilation. */
  title?: string
}

/** The getters that `PublicationStore` takes from the store of the open publication's type. */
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
  getTotalParagraphItems: (publicationId?: string) => number
  contentLength: number
  isContentReady: boolean
  isPublicationHasRtl: boolean
  isCompactData: boolean
  getFirstContentParagraph: (publicationId?: string) => string
  getLastContentParagraph: (publicationId?: string) => string | null
  getParaIdByIndex: (publicationId: string, index: number) => string | null
  /** "" behind the last paragraph. */
  getNextParaId: (paraId: string) => string
  getParaIdFromStartToEnd: (startParaId: string, endParaId: string) => string[]
  getMiddleParaIdNum: (start: PublicationLocator, end: PublicationLocator) => number
  /** The publication from which the paragraph's text comes. */
  getBookIdByParaId: (paraId: string) => string | null

  isElementVoiced: (publicationId: string, paraId: string) => boolean
  getNextVoicedParaId: (publicationId: string, paraId: string) => string | null
  getFirstAudioParagraph: () => string
  getParagraphAlignment: (publicationId: string, paraId: string) => ParagraphAlignment | undefined
  getAlignment: Readonly<Record<string, ParagraphAlignment>>
  getAlignmentIndexMap: Readonly<Record<string, AlignmentIndexEntry>>
  getAudioLinks: () => Readonly<Record<string, string>>
  /** The paragraph whose sound plays for it. */
  getAudioParaId: (paraId: string) => string
  getPauseMsByParaId: (paraId: string) => number
  /** Only true or not matters. */
  hasPauseMap: number | boolean
  isAudioReady: () => boolean

  /** The state fields that stay when the reader is left. */
  getExcludeInitProps: string[]
}

/** The actions that `PublicationStore` passes on; each takes one payload. */
export interface TypeStoreActions {
  readMeta: (publicationId: string) => PublicationMeta | null
  fetchBookSeo: (publicationId: string) => BookSeo | null
  saveMetaData: (data: { compilationId?: string }) => void
  initPublicationContent: (payload: { publicationId: string }) => void
  getContentByContentRequest: (request: ContentRequest) => void
  compactStore: (bounds: { contentStatIndex: number; contentEndIndex: number }) => void
  initPublicationAudio: (payload: { publicationId: string }) => void
  getBookAlignmentByContentRequest: (request: ContentRequest) => unknown
  /** The address that an audio element plays; the caller releases it when it is an object address. */
  getAudioSourceLink: (payload: { publicationId: string; paraId: string }) => string
  destroyPublicationState: (keptFields: string[]) => void
}

/** What the stores of books and of compilations both answer. */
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
