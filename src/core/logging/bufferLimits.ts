/** Of log messages that wait for the server; a full buffer loses its oldest ones. */
export const bufferLimits = { capacity: 1000, dropCount: 200 }
