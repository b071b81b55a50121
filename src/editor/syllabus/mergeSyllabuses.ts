import { isEqual } from 'es-toolkit'
import { mergeKeys } from '@/data/documents/mergeLists'
import type { StoredSyllabus } from '@/editor/syllabus/StoredSyllabus'

const getItemIds = ({ items }: StoredSyllabus): string[] => items.map(({ id }) => id)

/** Whether the items that both versions contain are in a different order. */
function isReordered(oldVersion: StoredSyllabus, newVersion: StoredSyllabus): boolean {
  const [oldIds, newIds] = [getItemIds(oldVersion), getItemIds(newVersion)]
  return !isEqual(
    oldIds.filter((id) => newIds.includes(id)),
    newIds.filter((id) => oldIds.includes(id)),
  )
}

/**
 * Merges two versions of a syllabus that were both made from `base`, for example by two editors. If both versions have
 * changed the same thing, the change of `mine` is kept.
 */
export function mergeSyllabuses(
  base: StoredSyllabus,
  mine: StoredSyllabus,
  other: StoredSyllabus,
): StoredSyllabus {
  const [myIds, otherIds] = [getItemIds(mine), getItemIds(other)]
  // `mergeKeys` keeps the order of its first list. That is the order of `other`, unless `mine` has changed the order.
  const ids = isReordered(base, mine) ? mergeKeys(myIds, otherIds) : mergeKeys(otherIds, myIds)
  const items = ids.flatMap((id) => {
    const [baseItem, myItem, otherItem] = [base, mine, other].map((version) =>
      version.items.find((item) => item.id === id),
    )
    if (myItem && otherItem) return isEqual(myItem, baseItem) ? otherItem : myItem
    // Only one version contains the item, because it was added there or deleted in the other one. An item that was
    // deleted in one version, but changed in the other, is kept.
    const onlyItem = myItem ?? otherItem
    return onlyItem && !isEqual(onlyItem, baseItem) ? onlyItem : []
  })
  const mergeField = (field: 'name' | 'description'): string =>
    mine[field] === base[field] ? other[field] : mine[field]
  return {
    ...other,
    name: mergeField('name'),
    description: mergeField('description'),
    items,
    modifiedAt: Math.max(mine.modifiedAt, other.modifiedAt),
  }
}
