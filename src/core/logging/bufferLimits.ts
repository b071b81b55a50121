/** How many log messages can wait for the server, and how many of the oldest are dropped when there are more. */
export const bufferLimits = { capacity: 1000, dropCount: 200 }
