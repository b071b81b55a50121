/** How the spoken word is highlighted. The user can choose this in the reading settings. */
export const HighlightModes = {
  DARKEN: 'Darken',
  HIGHLIGHT: 'Highlight',
  UNDERLINE: 'Underline',
} as const

export type HighlightMode = (typeof HighlightModes)[keyof typeof HighlightModes]
