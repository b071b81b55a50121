/** In px. In a shorter window, for example on a phone in landscape, a popup would cover most of the text. */
const MIN_HEIGHT = 480

export const isWindowShort = (): boolean => window.innerHeight < MIN_HEIGHT
