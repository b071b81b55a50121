const levels = {
  Primary: [1, 1.99, 'DifficultyStatus.primary.label'],
  Beginner: [2, 3.99, 'DifficultyStatus.beginner.label'],
  Elementary: [4, 7.99, 'DifficultyStatus.elementary.label'],
  Intermediate: [7, 9.99, 'DifficultyStatus.intermediate.label'],
  Advanced: [10, 20, 'DifficultyStatus.advanced.label'],
} as const

export type DifficultyLevel = keyof typeof levels

export interface DifficultyRange {
  from: number
  to: number
  type: DifficultyLevel
}

// Elementary and Intermediate overlap: the first range that holds a value wins.
const ranges = Object.entries(levels).map(([type, [from, to]]): DifficultyRange => ({
  from,
  to,
  type: type as DifficultyLevel,
}))

const HIGHEST = 20

const getRange = (value?: number): DifficultyRange | undefined =>
  value === undefined ? undefined : ranges.find(({ from, to }) => from <= value && value <= to)

/** The five levels of difficulty. */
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
  ): string => translate(levels[level][2], parameters),
  getRange,
  /** A difficulty outside all levels sorts behind the hardest. */
  getSortWeight: (value?: number): number => (value !== undefined && getRange(value) ? value : HIGHEST),
  getDefaultType: (): DifficultyLevel => 'Advanced',
  getDefaultVal: (): number => HIGHEST,
}
