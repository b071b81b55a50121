import { type CompilationEntry, isExcerpt } from '@/compilations/items/CompilationEntry'
import { createLookup } from '@/reader/publication/createLookup'
import type { AlignmentIndexEntry, ParagraphAlignment } from '@/reader/publication/ParagraphAlignment'

/** The word times of one item, as its document keeps them. */
export interface RawAlignmentEntry {
  paraId: string
  alignment: ParagraphAlignment | []
}

/** What is damaged counts as silent. */
export function readAlignment(alignment: unknown): RawAlignmentEntry['alignment'] {
  const [times, words] = Array.isArray(alignment) ? (alignment as unknown[]) : []
  const isWhole =
    Array.isArray(times) && Array.isArray(words) && words.every((word) => typeof word === 'string')
  return isWhole ? (alignment as RawAlignmentEntry['alignment']) : []
}

const isSpoken = (entry: RawAlignmentEntry): entry is { paraId: string; alignment: ParagraphAlignment } =>
  Boolean(entry.alignment[0]?.length)

export const recomposeAlignment = (items: readonly CompilationEntry[]): RawAlignmentEntry[] =>
  items.flatMap((item, index) =>
    isExcerpt(item) && item.audio ? [{ paraId: `para_${index + 1}`, alignment: item.alignment }] : [],
  )

export const createAlignmentIndexMap = (
  entries: readonly RawAlignmentEntry[],
): Record<string, AlignmentIndexEntry> =>
  createLookup(
    entries.flatMap((entry, index) =>
      isSpoken(entry) ? [[entry.paraId, { id: entry.paraId, index, start: 0, offset: 0 }] as const] : [],
    ),
  )

/** The words stand in the source's paragraph; here they get the number of the compilation's. */
export const createAlignment = (entries: readonly RawAlignmentEntry[]): Record<string, ParagraphAlignment> =>
  createLookup(
    entries.filter(isSpoken).map(({ paraId, alignment: [times, words] }) => {
      const number = paraId.replace(/\D+/, '')
      return [paraId, [times, words.map((word) => word.replace(/^\d+/, number))]] as const
    }),
  )

/** In ms. */
export const computeAudioDuration = (items: readonly Pick<RawAlignmentEntry, 'alignment'>[]): number =>
  items.reduce((sum, { alignment: [times = []] }) => {
    const [first, last] = [times[0], times.at(-1)]
    return first && last ? sum + last[1] - first[0] : sum
  }, 0)
