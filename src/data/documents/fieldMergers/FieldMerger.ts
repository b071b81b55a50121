import type { StoredDocument } from '@/core/StoredDocument'
import { mergeLists, mergeMaps, type IsOtherLater, type MergeRule } from '@/data/documents/mergeLists'

export type Documents = [mine: StoredDocument, other: StoredDocument]

/**
 * Merges the values that one field has in two versions of a document. `mine` is from the version that `mergeDocuments`
 * calls `winner`. `documents` are the two versions. `mergeDocuments` lists the fields that are merged like this.
 */
export type FieldMerger = (
  mine: unknown,
  other: unknown,
  isOtherLater: IsOtherLater,
  documents: Documents,
) => unknown

// A missing value counts as empty, and so does a damaged list.
export const toList = <T>(value: unknown): T[] => (Array.isArray(value) ? value : [])
export const toMap = <T>(value: unknown): Record<string, T> => Object(value ?? {}) as Record<string, T>

export const createListMerger =
  <T>(getKey: (entry: T) => string | number, rule: MergeRule<T> = {}): FieldMerger =>
  (mine, other, isOtherLater) =>
    mergeLists<T>({ ...rule, getKey }, toList(mine), toList(other), isOtherLater)

export const createMapMerger =
  <T>(rule: MergeRule<T> = {}): FieldMerger =>
  (mine, other, isOtherLater) =>
    mergeMaps<T>(rule, toMap(mine), toMap(other), isOtherLater)

/** Compares the times of a field in both documents. If they are equal, the newer document counts as later. */
export const isOtherFieldLater = (
  [time = 0, otherTime = 0]: (number | undefined)[],
  isOtherLater: IsOtherLater,
): IsOtherLater => (time === otherTime ? isOtherLater : otherTime > time)

/** Merges maps that contain times. Of each key, the latest time is kept. */
export const mergeTimes = createMapMerger<number>({ merge: Math.max })
