/**
 * Needs three characters after trimming, so " ab " is too short.
 */
const SHORTEST_TEXT = 3

export const isLongEnough = (text: string): boolean => text.trim().length >= SHORTEST_TEXT
