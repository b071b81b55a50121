import { mergeLaterFields } from '@/data/documents/fieldTimes'
import { mergeLists, type IsOtherLater } from '@/data/documents/mergeLists'
import type { StoredMaterial } from '@/data/documents/UserDocuments'

export const getChangeTime = ({
  modifiedAt,
  createdAt,
}: Pick<StoredMaterial, 'modifiedAt' | 'createdAt'>): number | undefined => modifiedAt ?? createdAt

/**
 * Merges two lists of materials. If both contain a material, the version that was changed last is chosen. It also
 * gets the fields that were changed later in the other version.
 */
export const mergeMaterials = (
  mine: readonly StoredMaterial[],
  other: readonly StoredMaterial[],
  isOtherLater?: IsOtherLater,
): StoredMaterial[] =>
  mergeLists(
    { getKey: ({ id }) => id, getTime: getChangeTime, addChanges: mergeLaterFields },
    mine,
    other,
    isOtherLater,
  )

/** Merges changed materials with the stored ones. If both versions have the same time, the changed one is chosen. */
export const mergeWithStoredMaterials = (
  changed: readonly StoredMaterial[],
  stored: readonly StoredMaterial[],
): StoredMaterial[] => mergeMaterials(changed, stored, false)

export type StoredHashtag = StoredMaterial & { name: string }

/** Merges two lists of hashtags. Hashtags with the same name count as the same, even if their ids differ. */
export const mergeHashtags = (
  mine: readonly StoredHashtag[],
  other: readonly StoredHashtag[],
  isOtherLater?: IsOtherLater,
): StoredHashtag[] =>
  mergeLists({ getKey: ({ name }) => name, getTime: getChangeTime }, mine, other, isOtherLater)

/** Like `mergeWithStoredMaterials`, for hashtags. */
export const mergeWithStoredHashtags = (
  changed: readonly StoredHashtag[],
  stored: readonly StoredHashtag[],
): StoredHashtag[] => mergeHashtags(changed, stored, false)
