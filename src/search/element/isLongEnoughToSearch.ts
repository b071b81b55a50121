const SHORTEST_TEXT = 3

export const isLongEnoughToSearch = (text: string): boolean => text.trim().length >= SHORTEST_TEXT
