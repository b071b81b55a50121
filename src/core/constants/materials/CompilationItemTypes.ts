/** The stored types of the items in a compilation. A "Selection" is an excerpt. */
export const CompilationItemTypes = {
  SELECTION: 'Selection',
  SECTION: 'Section',
} as const
