const collator = new Intl.Collator(undefined, { numeric: true })

/** As people sort names: "Level 2" comes before "Level 10". */
export const compareNames = (first: string, second: string): number => collator.compare(first, second)
