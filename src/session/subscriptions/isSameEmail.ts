/** Mail servers read no case. */
export const isSameEmail = (a: string, b: string): boolean => a.toLowerCase() === b.toLowerCase()
