import type { CataloguedType } from '@/library/records/PublicationTableNames'

const typesByViewMode: Record<string, readonly CataloguedType[] | undefined> = {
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

/** Returns the types of publications that are loaded and searched for a library view mode. */
export function getTypesForViewMode(mode: string): readonly CataloguedType[] {
  const types = Object.hasOwn(typesByViewMode, mode) ? typesByViewMode[mode] : undefined
  if (!types) throw new Error(`Passed wrong key for map: ${mode}`)
  return types
}
