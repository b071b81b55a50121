type Translate = (key: string, parameters: Record<string, unknown>) => string

/** The levels that publications span, such as "(lvl 2-7)". */
export function getPubsLevelRangesLabel(
  publications: readonly { difficulty?: number }[],
  translate: Translate = (key) => key,
): string {
  const difficulties = publications.flatMap(({ difficulty }) => difficulty ?? [])
  if (!difficulties.length) return ''
  const min = Math.min(...difficulties)
  const max = Math.max(...difficulties)
  return min === max
    ? translate('ManagePublications.category.level', { level: min })
    : translate('ManagePublications.category.levels', { min, max })
}
