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

/** COMPACT means that the list of paragraphs is incomplete, because `compactStore` has removed some. */
export const BookDataStates = { NONE: 'none', COMPACT: 'compact', FULL: 'full' } as const
export type BookDataState = (typeof BookDataStates)[keyof typeof BookDataStates]

export interface BookState {
  dataState: BookDataState
  meta: BookMeta | null
  /**
   * The publication whose metadata is being loaded. Until `meta` is set, the metadata of other publications is ignored.
   */
  requestedMetaId: string
  bookSeo: BookSeo | null
  /** The entries of `content` by paragraph id. Vue does not notice changes here, so change the entries of `content`. */
  contentIndex: Record<string, ContentIndexEntry>
  content: ContentIndexEntry[]
  /** Whether a loaded paragraph is written from right to left. Updated when text is loaded. */
  hasRtlText: boolean
  /** The entries of `alignmentIndex` by paragraph id. */
  alignmentIndexMap: Record<string, AlignmentIndexEntry>
  alignmentIndex: AlignmentIndexEntry[]
  /** The loaded word times by paragraph id. Vue tracks which paragraphs are added, but not their lists of words. */
  alignment: Record<string, ParagraphAlignment>
  /** The stored names of the audio files, by paragraph id. */
  audioLinks: Record<string, string>
  pauseMap: PauseMap
  searchNavigation: SearchNavigationState
  /**
   * An empty object for each kind of data, which identifies its latest load. The results of older loads are not stored.
   */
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
