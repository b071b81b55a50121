import type { CataloguedType } from '@/library/records/PublicationTableNames'

const types: Record<string, readonly CataloguedType[] | undefined> = {
  library: ['Book', 'LibrarySet', 'SuggestedBook'],
  library_set: ['Book', 'LibrarySet'],
  bookList: ['Book', 'LibrarySet'],
  recent_books: ['Book', 'LibrarySet'],
  new_books: ['Book'],
  favorites: ['Book'],
  library_editor: ['Book', 'StudyCourse', 'LibrarySet'],
  inside_syllabus: ['Book', 'StudyGuide'],
  Collection: ['Book'],
  inside_library_set: ['Book', 'LibrarySet'],
  study: ['StudyClass'],
  compilations: ['Compilation', 'Book'],
  my_materials: ['StudyGuide', 'LibrarySet', 'StudyCourse'],
  about: ['Book', 'LibrarySet'],
}

/** What a library view mode loads and searches. */
export function getTypesForViewMode(mode: string): readonly CataloguedType[] {
  const found = Object.hasOwn(types, mode) ? types[mode] : undefined
  if (!found) throw new Error(`Passed wrong key for map: ${mode}`)
  return found
}
