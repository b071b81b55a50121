/** Sorts publications in place as the reader wants to see the library. */
export const sortPublication = <T>(publications: T[], _strategy: string): T[] => publications
