/** What the error display shows; nothing clears it but a reload of the page. */
export interface ErrorRecord {
  message: string
  stack: string
  info: string
}

export const createErrorRecord = (message = '', stack = '', info = ''): ErrorRecord => ({
  message: message || 'empty message',
  stack: stack || 'empty stack',
  info: info || 'empty info',
})
