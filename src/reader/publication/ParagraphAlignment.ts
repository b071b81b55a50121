import type { ParsedAlignment } from '@/core/utilities/parseRawIndex'

/** When each word of a narrated paragraph is spoken, in ms of its sound, and where it stands. */
export type ParagraphAlignment = ParsedAlignment[string]

/** A narrated paragraph: where its word times lie in the alignment file. */
export interface AlignmentIndexEntry {
  id: string
  /** Position among the narrated paragraphs, from 0. */
  index: number
  start: number
  offset: number
}
