/** In ms, before the server is asked again. */
export const retryPause = 5000
