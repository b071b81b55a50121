import type { TocEntry } from '@/assets/BookMetaFile'
import { type ExcerptOrSection, isSection, type SectionItem } from '@/compilations/items/ExcerptOrSection'
import { estimateReadingTime } from '@/core/utilities/readingTime'
import { convertModifiedAtToLocaleString } from '@/library/records/convertModifiedAtToLocaleString'
import { getSelectionsCount } from '@/library/records/getSelectionsCount'
import type { PublicationInfoView } from '@/reader/publication/PublicationTypeStore'

/** What is known about a compilation. */
export interface CompilationDetails {
  id?: string
  title?: string
  description?: string
  audio?: boolean
  default?: boolean
  coverFileName?: string | null
  modifiedAt?: number
  wordsCount?: number
  items?: readonly unknown[]
}

/** The details of a compilation that the reader and lists show. */
export interface CompilationView extends PublicationInfoView {
  title: string
  description: string
  audio: boolean
  default: boolean
  coverFileName: string
  modifiedAtLabel: string
  /** In ms. */
  readingTime: number
  /** Empty unless the compilation is open. */
  sections: (SectionItem & { paraId: string })[]
  /** The number of excerpts. */
  selectionsCount: number
  toc: TocEntry[]
  /** The same as `id`. */
  _id: string
}

/**
 * Creates the view of a compilation. `loadedItems` are the items of the open compilation. For others, only the ids of
 * the items are known.
 */
export function createCompilationView(
  compilation: CompilationDetails,
  loadedItems: readonly ExcerptOrSection[] = [],
): CompilationView {
  const id = compilation.id ?? ''
  const sections = loadedItems.flatMap((item, index) =>
    isSection(item) ? [{ ...item, paraId: `para_${index + 1}` }] : [],
  )
  return {
    id,
    title: compilation.title ?? '',
    description: compilation.description ?? '',
    audio: compilation.audio ?? false,
    default: compilation.default ?? false,
    coverFileName: compilation.coverFileName ?? '',
    modifiedAtLabel: convertModifiedAtToLocaleString(compilation.modifiedAt),
    readingTime: estimateReadingTime(compilation.wordsCount ?? 0),
    selectionsCount: getSelectionsCount(compilation.items),
    sections,
    toc: sections.map(({ paraId, title }) => ({ id: paraId, text: title })),
    _id: id,
  }
}
