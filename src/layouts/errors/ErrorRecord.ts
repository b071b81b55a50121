/** An error that covers the page until the user reloads it. */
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
