/**
 * Makes a pause longer by a random part, up to `maxShare` of its length. A failure of the server reaches all devices at
 * the same moment. Without this, they would also send their next requests at the same moments.
 */
export const addRandomPart = (duration: number, maxShare: number): number =>
  duration * (1 + Math.random() * maxShare)
