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

/** `items` are only given for the open compilation. */
export function createCompilationView(
  compilation: CompilationDetails,
  items?: readonly ExcerptOrSection[],
): CompilationView {
  const id = compilation.id ?? compilation._id ?? ''
  const sections = (items ?? []).flatMap((item, index) =>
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
    // Counts only the excerpts. The ids in `compilation.items` are complete even while `items` are loading, so the
    // loaded sections are subtracted from them. Without `items`, sections are recognized by their ids.
    selectionsCount: items
      ? (compilation.items ?? []).filter(Boolean).length - sections.length
      : getSelectionsCount(compilation.items),
    toc: sections.map(({ paraId, title }) => ({ id: paraId, text: title })),
  }
}
