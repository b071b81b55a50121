export const CoverSizes = {
  SMALL: 'small',
  MEDIUM: 'medium',
  LARGE: 'large',
  XLARGE: 'extralarge',
} as const

export type CoverSize = (typeof CoverSizes)[keyof typeof CoverSizes]

/** Width and height in pixels, as in the names of the cover files. */
export const coverPixels: Record<CoverSize, string> = {
  small: '96x126',
  medium: '146x194',
  large: '192x252',
  extralarge: '304x400',
}
