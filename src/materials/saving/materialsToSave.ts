import type { StoredMaterial } from '@/data/documents/UserDocuments'

/** What came from the documents and was not changed here since; it goes back exactly as it came. */
export type UnchangedMaterials = Map<StoredMaterial['id'], StoredMaterial>

interface Shown {
  id: StoredMaterial['id']
  createRawMaterial(): StoredMaterial
}

export const indexById = (stored: StoredMaterial[]): UnchangedMaterials =>
  new Map(stored.map((material) => [material.id, material]))

/** What was changed here since the set came. */
export const listChangedMaterials = (
  shown: readonly Shown[],
  unchanged: UnchangedMaterials = new Map(),
): StoredMaterial[] =>
  shown.filter(({ id }) => !unchanged.has(id)).map((material) => material.createRawMaterial())

/** The whole set as it is to be stored, also what is not shown here. */
export function listMaterialsToSave(
  shown: readonly Shown[],
  unchanged: UnchangedMaterials = new Map(),
): StoredMaterial[] {
  const ids = new Set(shown.map(({ id }) => id))
  return [
    ...shown.map((material) => unchanged.get(material.id) ?? material.createRawMaterial()),
    ...[...unchanged.values()].filter(({ id }) => !ids.has(id)),
  ]
}
