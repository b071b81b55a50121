/** The start of all stored names of databases, except those of study classes: the application adds no prefix there. */
export const databasePrefix = 'sample-'

export const isClassDatabase = (name: string): boolean => name.startsWith('course_')

export const isUserDatabase = (storedName: string): boolean => storedName.startsWith(`${databasePrefix}user_`)

export const toStoredDatabaseName = (name: string): string =>
  isClassDatabase(name) ? name : databasePrefix + name

/** Returns the name without the prefix, or an empty string if the prefix is missing. */
export function removePrefix(storedName: string): string {
  if (isClassDatabase(storedName)) return storedName
  return storedName.startsWith(databasePrefix) ? storedName.slice(databasePrefix.length) : ''
}
