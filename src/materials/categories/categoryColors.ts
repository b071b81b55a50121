import type { AnnotationCategory } from '@/materials/records/AnnotationCategory'

/** The colours that the user can choose. The second one replaces the first in the night theme. */
const colorPairs = [
  ['#fefe3c', '#8b640e'],
  ['#b9e7ff', '#1f709a'],
  ['#b8e5cb', '#366d40'],
  ['#ffd6e8', '#8c3d60'],
  ['#ffcdd2', '#9a3741'],
  ['#f8bbD0', '#963355'],
  ['#e1bee7', '#703c79'],
  ['#c8c7f4', '#5c5ba1'],
  ['#cae2ff', '#3d4c80'],
  ['#a9d4fb', '#0f4b90'],
] as const

/** The user can also choose the first five colours for an underline. */
const UNDERLINE_COLOR_COUNT = 5

export interface CategoryColorOption {
  color: string
  nightColor: string
  underline: boolean
}

const createOption =
  (underline: boolean) =>
  ([color, nightColor]: readonly [string, string]): CategoryColorOption => ({ color, nightColor, underline })

/** The options of the category popup: all colours as a fill, and then some of them as an underline. */
export const categoryColors: CategoryColorOption[] = [
  ...colorPairs.map(createOption(false)),
  ...colorPairs.slice(0, UNDERLINE_COLOR_COUNT).map(createOption(true)),
]

/**
 * Whether a category has this colour. The day or the night colour is enough, because a category without a night colour
 * uses its day colour for both.
 */
export const isEqualColor = (
  option: CategoryColorOption,
  { color, nightColor, underline }: Partial<Pick<AnnotationCategory, 'color' | 'nightColor' | 'underline'>>,
): boolean =>
  Boolean(underline) === option.underline && (color === option.color || nightColor === option.nightColor)
