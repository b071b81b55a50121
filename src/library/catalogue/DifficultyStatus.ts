const levels = {
  Primary: { from: 1, to: 1.99, labelKey: 'DifficultyStatus.primary.label' },
  Beginner: { from: 2, to: 3.99, labelKey: 'DifficultyStatus.beginner.label' },
  Elementary: { from: 4, to: 7.99, labelKey: 'DifficultyStatus.elementary.label' },
  Intermediate: { from: 7, to: 9.99, labelKey: 'DifficultyStatus.intermediate.label' },
  Advanced: { from: 10, to: 20, labelKey: 'DifficultyStatus.advanced.label' },
} as const

export type DifficultyLevel = keyof typeof levels

export interface DifficultyRange {
  from: number
  to: number
  type: DifficultyLevel
}

const ranges = Object.entries(levels).map(([type, { from, to }]): DifficultyRange => ({
  from,
  to,
  type: type as DifficultyLevel,
}))

const MAX_DIFFICULTY = 20

// "Elementary" and "Intermediate" overlap. The first range that contains the value counts, so 7.5 is "Elementary".
const getRange = (value?: number): DifficultyRange | undefined =>
  value === undefined ? undefined : ranges.find(({ from, to }) => from <= value && value <= to)

/**
 * Five levels of difficulty. At present, they are only used to sort publications: a difficulty that belongs to no level
 * counts as the highest one. The library filter groups the book levels in another way: see `DifficultyRange.vue`.
 */
export const DifficultyStatus = {
  getStatusesArray: (): DifficultyLevel[] => ranges.map(({ type }) => type),
  getEnum: () =>
    ({
      PRIMARY: 'Primary',
      BEGINNER: 'Beginner',
      ELEMENTARY: 'Elementary',
      INTERMEDIATE: 'Intermediate',
      ADVANCED: 'Advanced',
    }) as const,
  getLabelByStatus: (
    level: DifficultyLevel,
    parameters?: Record<string, unknown>,
    translate: (key: string, parameters?: Record<string, unknown>) => string = (key) => key,
  ): string => translate(levels[level].labelKey, parameters),
  getRange,
  /** Returns the difficulty itself, or the highest one if it belongs to no level. */
  getSortWeight: (value?: number): number =>
    value !== undefined && getRange(value) ? value : MAX_DIFFICULTY,
  getDefaultType: (): DifficultyLevel => 'Advanced',
  getDefaultVal: (): number => MAX_DIFFICULTY,
}
