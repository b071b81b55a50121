import type { StoredMaterial } from '@/data/documents/UserDocuments'

/**
 * Stored materials, by id, that were not changed on this device since they were loaded. They are saved exactly as they
 * were, because they can contain fields of a newer version of the application.
 */
export type UnchangedMaterials = Map<StoredMaterial['id'], StoredMaterial>

interface LocalMaterial {
  id: StoredMaterial['id']
  createRawMaterial(): StoredMaterial
}

export const indexById = (stored: StoredMaterial[]): UnchangedMaterials =>
  new Map(stored.map((material) => [material.id, material]))

/** Returns the stored form of the materials that were changed on this device since they were loaded. */
export const listChangedMaterials = (
  materials: readonly LocalMaterial[],
  unchanged: UnchangedMaterials = new Map(),
): StoredMaterial[] =>
  materials.filter(({ id }) => !unchanged.has(id)).map((material) => material.createRawMaterial())

/** Returns the whole list to save, including stored materials that this version cannot show. */
export function listMaterialsToSave(
  materials: readonly LocalMaterial[],
  unchanged: UnchangedMaterials = new Map(),
): StoredMaterial[] {
  const localIds = new Set(materials.map(({ id }) => id))
  return [
    ...materials.map((material) => unchanged.get(material.id) ?? material.createRawMaterial()),
    ...[...unchanged.values()].filter(({ id }) => !localIds.has(id)),
  ]
}
