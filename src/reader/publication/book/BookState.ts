import { markRaw } from 'vue'
import type { PauseMap } from '@/assets/PublicationFiles'
import type { BookSeo } from '@/library/records/BookSeo'
import type { BookMeta } from '@/library/records/PublicationMeta'
import type { ContentIndexEntry } from '@/reader/publication/ContentIndexEntry'
import { createLookup } from '@/reader/publication/createLookup'
import type { AlignmentIndexEntry, ParagraphAlignment } from '@/reader/publication/ParagraphAlignment'
import {
  createSearchNavigation,
  type SearchNavigationState,
} from '@/reader/publication/SearchNavigationState'

export const BookDataStates = { NONE: 'none', COMPACT: 'compact', FULL: 'full' } as const
export type BookDataState = (typeof BookDataStates)[keyof typeof BookDataStates]

export interface BookState {
  dataState: BookDataState
  meta: BookMeta | null
  requestedMetaId: string
  bookSeo: BookSeo | null
  /** Not watched. It holds the same records as `content`, through which their text is written. */
  contentIndex: Record<string, ContentIndexEntry>
  content: ContentIndexEntry[]
  /** Known from the loaded text; a book has thousands of paragraphs to ask. */
  hasRtlText: boolean
  alignmentIndexMap: Record<string, AlignmentIndexEntry>
  alignmentIndex: AlignmentIndexEntry[]
  /** Watched, unlike the word lists in it. */
  alignment: Record<string, ParagraphAlignment>
  /** The stored names of the sounds, by paragraph. */
  audioLinks: Record<string, string>
  pauseMap: PauseMap
  searchNavigation: SearchNavigationState
  /** A new mark for each load of a kind: an answer whose mark is gone comes too late to be stored. */
  latestLoads: Record<'meta' | 'seo' | 'content' | 'audio', object>
}

export const createAudioState = (): Pick<
  BookState,
  'alignmentIndexMap' | 'alignmentIndex' | 'alignment' | 'audioLinks'
> => ({
  alignmentIndexMap: createLookup(),
  alignmentIndex: [],
  alignment: createLookup(),
  audioLinks: createLookup(),
})

export const createBookState = (): BookState => ({
  dataState: BookDataStates.NONE,
  meta: null,
  requestedMetaId: '',
  bookSeo: null,
  contentIndex: markRaw(createLookup()),
  content: [],
  hasRtlText: false,
  ...createAudioState(),
  pauseMap: createLookup(),
  searchNavigation: createSearchNavigation(),
  latestLoads: { meta: {}, seo: {}, content: {}, audio: {} },
})
