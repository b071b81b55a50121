/** The response if a profile is not saved. For these requests, the client reads `text` instead of `message`. */
export const createProfileError = (text: string): { status: 'ERROR'; text: string } => ({
  status: 'ERROR',
  text,
})
