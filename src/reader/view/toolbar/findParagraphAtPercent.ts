import { binaryFindIndex } from '@/core/utilities/binaryFindIndex'

/** Returns the last paragraph that begins at a position in the book or before it. Positions are in per cent. */
export function findParagraphAtPercent(
  fields: Readonly<Record<string, { position: number }>>,
  percent: number,
): string | undefined {
  const ids = Object.keys(fields)
  const nextIndex = binaryFindIndex(ids, (id) => (fields[id]?.position ?? 0) > percent)
  return ids[Math.max(nextIndex - 1, 0)]
}
