/** How long to wait before a failed request is repeated. */
export const retryDelayMs = 5000
