/** How the text scrolls with the narration. */
export const ScrollingModes = {
  EACH_PAGE: 'eachPageMode',
  EACH_LINE: 'eachLineMode',
} as const

export type ScrollingMode = (typeof ScrollingModes)[keyof typeof ScrollingModes]
