/**
 * Spaces at the ends do not count: " abc " passes, "ab " fails.
 */
const MIN_TEXT_LENGTH = 3

export const isLongEnoughToSearch = (text: string): boolean => text.trim().length >= MIN_TEXT_LENGTH
