import type { TocEntry } from '@/assets/BookMetaFile'
import { type CompilationEntry, isSection, type SectionItem } from '@/compilations/items/CompilationEntry'
import { estimateReadingTime } from '@/core/utilities/readingTime'
import { convertModifiedAtToLocaleString } from '@/library/records/convertModifiedAtToLocaleString'
import { getSelectionsCount } from '@/library/records/getSelectionsCount'
import type { PublicationInfoView } from '@/reader/publication/PublicationTypeStore'

/** A stored document, or its record in the catalogue. */
export interface CompilationSource {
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

/** What lists and the reader show of one compilation. */
export interface CompilationView extends PublicationInfoView {
  _id: string
  title: string
  description: string
  audio: boolean
  default: boolean
  coverFileName: string
  modifiedAtLabel: string
  /** In ms. */
  readingTime: number
  /** Of the open compilation only. */
  sections: (SectionItem & { paraId: string })[]
  selectionsCount: number
  toc: TocEntry[]
}

/** `items` are those of the open compilation. */
export function createCompilationView(
  source: CompilationSource,
  items?: readonly CompilationEntry[],
): CompilationView {
  const id = source.id ?? source._id ?? ''
  const sections = (items ?? []).flatMap((item, index) =>
    isSection(item) ? [{ ...item, paraId: `para_${index + 1}` }] : [],
  )
  return {
    _id: id,
    id,
    title: source.title ?? '',
    description: source.description ?? '',
    audio: source.audio ?? false,
    default: source.default ?? false,
    coverFileName: source.coverFileName ?? '',
    modifiedAtLabel: convertModifiedAtToLocaleString(source.modifiedAt),
    readingTime: estimateReadingTime(source.wordsCount ?? 0),
    sections,
    selectionsCount: items
      ? (source.items ?? []).filter(Boolean).length - sections.length
      : getSelectionsCount(source.items),
    toc: sections.map(({ paraId, title }) => ({ id: paraId, text: title })),
  }
}
