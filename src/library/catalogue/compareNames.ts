const collator = new Intl.Collator(undefined, { numeric: true })

/** Compares two names, with numbers by value: "Level 2" comes before "Level 10". */
export const compareNames = (first: string, second: string): number => collator.compare(first, second)
