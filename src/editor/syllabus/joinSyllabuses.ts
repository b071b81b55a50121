import { isEqual } from 'es-toolkit'
import { mergeKeys } from '@/data/documents/mergeLists'
import type { StoredSyllabus } from '@/editor/syllabus/StoredSyllabus'

const idsOf = ({ items }: StoredSyllabus): string[] => items.map(({ id }) => id)

/** Whether items that were there before stand in another order. */
function isMoved(before: StoredSyllabus, now: StoredSyllabus): boolean {
  const [ids, newIds] = [idsOf(before), idsOf(now)]
  return !isEqual(
    ids.filter((id) => newIds.includes(id)),
    newIds.filter((id) => ids.includes(id)),
  )
}

/** What two pages have made of one course since they both had it as it was `before`. Where both changed one thing, mine stands. */
export function joinSyllabuses(
  before: StoredSyllabus,
  mine: StoredSyllabus,
  other: StoredSyllabus,
): StoredSyllabus {
  const orders: [string[], string[]] = [idsOf(mine), idsOf(other)]
  if (!isMoved(before, mine)) orders.reverse()
  const items = mergeKeys(...orders).flatMap((id) => {
    const [old, own, their] = [before, mine, other].map((course) =>
      course.items.find((item) => item.id === id),
    )
    if (own && their) return isEqual(own, old) ? their : own
    // Only one of them has it: it is new there, or was deleted by the other one.
    const left = own ?? their
    return left && !isEqual(left, old) ? left : []
  })
  const take = (field: 'name' | 'description'): string =>
    (mine[field] === before[field] ? other : mine)[field]
  const modifiedAt = Math.max(mine.modifiedAt, other.modifiedAt)
  return { ...other, name: take('name'), description: take('description'), items, modifiedAt }
}
