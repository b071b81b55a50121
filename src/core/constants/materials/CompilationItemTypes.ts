export const CompilationItemTypes = {
  SELECTION: 'Selection',
  SECTION: 'Section',
} as const

export type CompilationItemType = (typeof CompilationItemTypes)[keyof typeof CompilationItemTypes]
