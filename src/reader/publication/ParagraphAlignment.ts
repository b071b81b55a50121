import type { ParsedAlignment } from '@/core/utilities/parseRawIndex'

/** The word times of a narrated paragraph, in ms from the start of its audio, and the locators of its words. */
export type ParagraphAlignment = ParsedAlignment[string]

/** A narrated paragraph, with the position of its word times in the alignment file. */
export interface AlignmentIndexEntry {
  id: string
  /** Position among the narrated paragraphs, from 0. */
  index: number
  /** The first byte of its word times. */
  start: number
  /** The length of its word times in bytes. */
  offset: number
}
