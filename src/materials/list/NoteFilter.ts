import { replaceLatinDiacritic } from '@/core/text/replaceLatinDiacritic'
import type { AnnotationMaterial } from '@/materials/records/AnnotationMaterial'

export interface NoteFilter {
  /** The name of a category, or "" for all categories. Categories with the same name count as one. */
  category: string
  /** The names of hashtags. A note must have one of them. An empty list matches all notes. */
  tags: string[]
  filterText: string
}

export const emptyFilter: NoteFilter = { category: '', tags: [], filterText: '' }

export const isFilterActive = ({ category, tags, filterText }: NoteFilter): boolean =>
  category !== '' || tags.length > 0 || filterText !== ''

/** Removes the differences that the filter ignores: accents, quotation marks, extra white space and capital letters. */
export const normalizeForFilter = (text: string): string =>
  replaceLatinDiacritic(text).replace(/["“”]/g, '').replace(/\s+/g, ' ').toLowerCase()

/** Functions that return the texts in which the filter searches. */
export interface NoteTexts {
  /** Returns the text of the note, normalized by `normalizeForFilter`. */
  getNote: (annotation: AnnotationMaterial) => string
  /** Returns the annotated words, normalized in the same way. */
  getQuote: (annotation: AnnotationMaterial) => string
  getCategoryName: (annotation: AnnotationMaterial) => string
}

/** Returns a function that checks whether a note matches the filter. */
export function createNoteMatcher(
  { category, tags, filterText }: NoteFilter,
  texts: NoteTexts,
): (annotation: AnnotationMaterial) => boolean {
  const searchText = normalizeForFilter(filterText)
  return (annotation) =>
    (!category || texts.getCategoryName(annotation) === category) &&
    (!tags.length || annotation.noteHashtags.some(({ name }) => tags.includes(name))) &&
    (!searchText ||
      texts.getNote(annotation).includes(searchText) ||
      texts.getQuote(annotation).includes(searchText))
}
