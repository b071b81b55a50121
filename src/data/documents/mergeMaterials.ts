import { mergeLaterFields } from '@/data/documents/fieldTimes'
import { mergeLists, type IsOtherLater } from '@/data/documents/mergeLists'
import type { StoredMaterial } from '@/data/documents/UserDocuments'

export const getChangeTime = ({
  modifiedAt,
  createdAt,
}: Pick<StoredMaterial, 'modifiedAt' | 'createdAt'>): number | undefined => modifiedAt ?? createdAt

/** Of a material on both sides the later change stands, and with it what else the other side has changed. */
export const mergeMaterials = (
  mine: readonly StoredMaterial[],
  other: readonly StoredMaterial[],
  isOtherLater?: IsOtherLater,
): StoredMaterial[] =>
  mergeLists({ key: ({ id }) => id, time: getChangeTime, take: mergeLaterFields }, mine, other, isOtherLater)

export type StoredHashtag = StoredMaterial & { name: string }

/** Hashtags are one when their names are. */
export const mergeHashtags = (
  mine: readonly StoredHashtag[],
  other: readonly StoredHashtag[],
  isOtherLater?: IsOtherLater,
): StoredHashtag[] => mergeLists({ key: ({ name }) => name, time: getChangeTime }, mine, other, isOtherLater)
