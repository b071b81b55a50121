/** A record that answers for its own keys only: ids of links may be any text. */
export const createLookup = <T>(entries: Iterable<readonly [string, T]> = []): Record<string, T> =>
  Object.assign(Object.create(null) as Record<string, T>, Object.fromEntries(entries))
