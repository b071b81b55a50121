import type { StoredMaterial } from '@/data/documents/UserDocuments'

/** What came from the documents and was not changed here since; it goes back exactly as it came. */
export type Untouched = Map<StoredMaterial['id'], StoredMaterial>

interface Shown {
  id: StoredMaterial['id']
  createRawMaterial(): StoredMaterial
}

export const indexById = (stored: StoredMaterial[]): Untouched =>
  new Map(stored.map((material) => [material.id, material]))

/** What was changed here since the set came. */
export const collectChanged = (shown: readonly Shown[], untouched: Untouched = new Map()): StoredMaterial[] =>
  shown.filter(({ id }) => !untouched.has(id)).map((material) => material.createRawMaterial())

/** The whole set as it is to be stored, also what is not shown here. */
export function composeSet(shown: readonly Shown[], untouched: Untouched = new Map()): StoredMaterial[] {
  const ids = new Set(shown.map(({ id }) => id))
  return [
    ...shown.map((material) => untouched.get(material.id) ?? material.createRawMaterial()),
    ...[...untouched.values()].filter(({ id }) => !ids.has(id)),
  ]
}
