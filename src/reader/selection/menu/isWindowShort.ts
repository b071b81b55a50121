/** In px. In a lower window, such as that of a phone in landscape, a popup would cover most of the text. */
const MIN_HEIGHT = 480

export const isWindowShort = (): boolean => window.innerHeight < MIN_HEIGHT
