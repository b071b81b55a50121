export const ContentReadModes = {
  FULL: 'full',
  CHUNKED: 'chunked',
} as const

export type ContentReadMode = (typeof ContentReadModes)[keyof typeof ContentReadModes]
