/** Whether a file is read as a whole, or only a range of its bytes. */
export const ContentReadModes = {
  FULL: 'full',
  CHUNKED: 'chunked',
} as const
