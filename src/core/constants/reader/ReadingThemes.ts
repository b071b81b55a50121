export const ReadingThemes = {
  LIGHT: 'default-theme-template',
  SEPIA: 'sepia-theme-template',
  NIGHT: 'night-theme-template',
} as const

export type ReadingTheme = (typeof ReadingThemes)[keyof typeof ReadingThemes]
