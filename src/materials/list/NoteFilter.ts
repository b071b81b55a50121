import { replaceLatinDiacritic } from '@/core/text/replaceLatinDiacritic'
import type { AnnotationMaterial } from '@/materials/records/AnnotationMaterial'

export interface NoteFilter {
  /** The name of a category; "" for all. */
  category: string
  tags: string[]
  filterText: string
}

export const emptyFilter: NoteFilter = { category: '', tags: [], filterText: '' }

export const isFilterActive = ({ category, tags, filterText }: NoteFilter): boolean =>
  category !== '' || tags.length > 0 || filterText !== ''

/** Books have curly quotation marks, keyboards straight ones. */
export const normalizeForFilter = (text: string): string =>
  replaceLatinDiacritic(text).replace(/["“”]/g, '').replace(/\s+/g, ' ').toLowerCase()

export interface NoteTexts {
  /** Both as `normalizeForFilter` gives them. */
  getNote: (annotation: AnnotationMaterial) => string
  getQuote: (annotation: AnnotationMaterial) => string
  getCategoryName: (annotation: AnnotationMaterial) => string
}

/** The question whether a note stays in the list. */
export function createNoteMatcher(
  { category, tags, filterText }: NoteFilter,
  texts: NoteTexts,
): (annotation: AnnotationMaterial) => boolean {
  const wanted = normalizeForFilter(filterText)
  return (annotation) =>
    (!category || texts.getCategoryName(annotation) === category) &&
    (!tags.length || annotation.noteHashtags.some(({ name }) => tags.includes(name))) &&
    (!wanted || texts.getNote(annotation).includes(wanted) || texts.getQuote(annotation).includes(wanted))
}
