/**
 * Creates a record without a prototype. Ids from links can be any text, and an id such as "constructor" must not find
 * an inherited property.
 */
export const createLookup = <T>(entries: Iterable<readonly [string, T]> = []): Record<string, T> =>
  Object.assign(Object.create(null) as Record<string, T>, Object.fromEntries(entries))
