/** In px: a phone held sideways has room for a few lines, and nothing comes over them unasked. */
const LOW = 480

export const isWindowShort = (): boolean => window.innerHeight < LOW
