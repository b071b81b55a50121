import { binaryFindIndex } from '@/core/utilities/binaryFindIndex'

/** The last paragraph that begins at a share of the book or before it. */
export function findParagraphAtPercent(
  fields: Readonly<Record<string, { position: number }>>,
  percent: number,
): string | undefined {
  const ids = Object.keys(fields)
  const next = binaryFindIndex(ids, (id) => (fields[id]?.position ?? 0) > percent)
  return ids[Math.max(next - 1, 0)]
}
