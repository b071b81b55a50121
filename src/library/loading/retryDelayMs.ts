/** In ms, before the server is asked again. */
export const retryDelayMs = 5000
