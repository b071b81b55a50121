/**
 * Removes the TeX markup of formulas from a Wikipedia article. Formulas contain braces themselves, so everything up to
 * the last brace of the line is removed.
 */
export const removeFormulas = (extract: string): string => extract.replace(/\{\\displaystyle.*\}/g, '')
