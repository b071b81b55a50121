/** Compares without upper and lower case, because mail servers ignore it. */
export const isSameEmail = (a: string, b: string): boolean => a.toLowerCase() === b.toLowerCase()
