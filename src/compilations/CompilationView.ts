import type { TocEntry } from '@/assets/BookMetaFile'
import { type ExcerptOrSection, isSection, type SectionItem } from '@/compilations/items/ExcerptOrSection'
import { estimateReadingTime } from '@/core/utilities/readingTime'
import { convertModifiedAtToLocaleString } from '@/library/records/convertModifiedAtToLocaleString'
import { getSelectionsCount } from '@/library/records/getSelectionsCount'
import type { PublicationInfoView } from '@/reader/publication/PublicationTypeStore'

/** A compilation, from its document (with `_id`) or from its record in the catalogue (with `id`). */
export interface CompilationDetails {
  _id?: string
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
  /** The same as `id`. */
  _id: string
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
  selectionsCount: number
  toc: TocEntry[]
}

/**
 * Creates the view of a compilation. Usually, `compilation.items` contains only ids. `loadedItems` are the items
 * themselves, which only the open compilation has.
 */
export function createCompilationView(
  compilation: CompilationDetails,
  loadedItems?: readonly ExcerptOrSection[],
): CompilationView {
  const id = compilation.id ?? compilation._id ?? ''
  const sections = (loadedItems ?? []).flatMap((item, index) =>
    isSection(item) ? [{ ...item, paraId: `para_${index + 1}` }] : [],
  )
  return {
    _id: id,
    id,
    title: compilation.title ?? '',
    description: compilation.description ?? '',
    audio: compilation.audio ?? false,
    default: compilation.default ?? false,
    coverFileName: compilation.coverFileName ?? '',
    modifiedAtLabel: convertModifiedAtToLocaleString(compilation.modifiedAt),
    readingTime: estimateReadingTime(compilation.wordsCount ?? 0),
    sections,
    // The number of excerpts. `compilation.items` is complete even while `loadedItems` are loading, so the loaded
    // sections are subtracted from its length. Without `loadedItems`, sections are recognized by their ids.
    selectionsCount: loadedItems
      ? (compilation.items ?? []).filter(Boolean).length - sections.length
      : getSelectionsCount(compilation.items),
    toc: sections.map(({ paraId, title }) => ({ id: paraId, text: title })),
  }
}
