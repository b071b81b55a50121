import { takeLaterFields } from '@/data/documents/fieldTimes'
import { joinLists, type IsOtherLater } from '@/data/documents/joinLists'
import type { StoredMaterial } from '@/data/documents/UserDocuments'

export const changeTime = ({
  modifiedAt,
  createdAt,
}: Pick<StoredMaterial, 'modifiedAt' | 'createdAt'>): number | undefined => modifiedAt ?? createdAt

/** Of a material on both sides the later change stands, and with it what else the other side has changed. */
export const joinMaterials = (
  mine: readonly StoredMaterial[],
  other: readonly StoredMaterial[],
  isOtherLater?: IsOtherLater,
): StoredMaterial[] =>
  joinLists({ key: ({ id }) => id, time: changeTime, take: takeLaterFields }, mine, other, isOtherLater)

export type StoredHashtag = StoredMaterial & { name: string }

/** Hashtags are one when their names are. */
export const joinHashtags = (
  mine: readonly StoredHashtag[],
  other: readonly StoredHashtag[],
  isOtherLater?: IsOtherLater,
): StoredHashtag[] => joinLists({ key: ({ name }) => name, time: changeTime }, mine, other, isOtherLater)
