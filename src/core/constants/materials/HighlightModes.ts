export const HighlightModes = {
  DARKEN: 'Darken',
  HIGHLIGHT: 'Highlight',
  UNDERLINE: 'Underline',
} as const

export type HighlightMode = (typeof HighlightModes)[keyof typeof HighlightModes]
