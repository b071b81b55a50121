/** Removes the TeX markup of formulas from a Wikipedia article. */
export const removeFormulas = (extract: string): string => extract.replace(/\{\\displaystyle.*\}/g, '')
