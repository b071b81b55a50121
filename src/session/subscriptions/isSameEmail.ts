/** Ignores upper and lower case, as mail servers do. */
export const isSameEmail = (a: string, b: string): boolean => a.toLowerCase() === b.toLowerCase()
