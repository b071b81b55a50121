/** Formulas come as markup of their own, which nobody can read. */
export const cleanExtract = (extract: string): string => extract.replace(/\{\\displaystyle.*\}/g, '')
