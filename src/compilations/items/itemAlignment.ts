import { type ExcerptOrSection, isExcerpt } from '@/compilations/items/ExcerptOrSection'
import { createLookup } from '@/reader/publication/createLookup'
import type { AlignmentIndexEntry, ParagraphAlignment } from '@/reader/publication/ParagraphAlignment'

/** The stored word times of an excerpt. */
export interface RawAlignmentEntry {
  /** The id of the paragraph in the compilation. */
  paraId: string
  /** Empty if the excerpt is not narrated. The locators of the words contain the paragraph number in the book. */
  alignment: ParagraphAlignment | []
}

type NarratedEntry = RawAlignmentEntry & { alignment: ParagraphAlignment }

/** Checks stored word times. An excerpt whose word times are damaged counts as not narrated. */
export function parseAlignment(alignment: unknown): RawAlignmentEntry['alignment'] {
  const [times, words] = Array.isArray(alignment) ? (alignment as unknown[]) : []
  const isValid =
    Array.isArray(times) && Array.isArray(words) && words.every((word) => typeof word === 'string')
  return isValid ? (alignment as RawAlignmentEntry['alignment']) : []
}

const isNarrated = (entry: RawAlignmentEntry): entry is NarratedEntry => Boolean(entry.alignment[0]?.length)

/** Collects the word times of all excerpts with audio, in the form in which the file with the word times has them. */
export const recomposeAlignment = (items: readonly ExcerptOrSection[]): RawAlignmentEntry[] =>
  items.flatMap((item, index) =>
    isExcerpt(item) && item.audio ? [{ paraId: `para_${index + 1}`, alignment: item.alignment }] : [],
  )

/**
 * Returns the narrated paragraphs by their ids. `start` and `offset` are only used for books, whose word times are read
 * in parts.
 */
export const createAlignmentIndexMap = (
  entries: readonly RawAlignmentEntry[],
): Record<string, AlignmentIndexEntry> =>
  createLookup(
    entries.flatMap((entry, index) =>
      isNarrated(entry) ? [[entry.paraId, { id: entry.paraId, index, start: 0, offset: 0 }] as const] : [],
    ),
  )

/**
 * Returns the word times by paragraph id. In the locators of the words, the paragraph number in the book is replaced
 * with the number in the compilation: in "para_4", the word "7.0.3" becomes "4.0.3".
 */
export const createAlignmentMap = (
  entries: readonly RawAlignmentEntry[],
): Record<string, ParagraphAlignment> =>
  createLookup(
    entries.filter(isNarrated).map(({ paraId, alignment: [times, words] }) => {
      const paraNumber = paraId.replace(/\D+/, '')
      return [paraId, [times, words.map((word) => word.replace(/^\d+/, paraNumber))]] as const
    }),
  )

/** Returns the length of the narration of all excerpts in ms. */
export const computeAudioDuration = (items: readonly Pick<RawAlignmentEntry, 'alignment'>[]): number =>
  items.reduce((sum, { alignment: [times = []] }) => {
    const [first, last] = [times[0], times.at(-1)]
    return first && last ? sum + last[1] - first[0] : sum
  }, 0)
