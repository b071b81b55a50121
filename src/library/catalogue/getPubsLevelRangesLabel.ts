type Translate = (key: string, parameters: Record<string, unknown>) => string

/** Returns the lowest and highest level of the publications as a text, such as "(lvl 2-7)". */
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
