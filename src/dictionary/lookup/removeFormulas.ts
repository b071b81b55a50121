/** Formulas come as markup of their own, which nobody can read. */
export const removeFormulas = (extract: string): string => extract.replace(/\{\\displaystyle.*\}/g, '')
