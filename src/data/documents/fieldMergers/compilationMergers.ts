import { union } from 'es-toolkit'
import {
  isOtherFieldLater,
  mergeTimes,
  toList,
  type FieldMerger,
} from '@/data/documents/fieldMergers/FieldMerger'
import { mergeKeys } from '@/data/documents/mergeLists'
import type { CompilationDocument } from '@/data/documents/UserDocuments'

const mergeIds: FieldMerger = (mine, other) => union(toList<string>(mine), toList<string>(other))

const chooseLatestTime: FieldMerger = (mine, other) => Math.max(Number(mine ?? 0), Number(other ?? 0))

/**
 * Uses the order that was changed last. Items that only the other document has are inserted after the same neighbour.
 */
const mergeCompilationItems: FieldMerger = (mine, other, isOtherLater, documents) => {
  const compilations = documents as [CompilationDocument, CompilationDocument]
  const orderTimes = compilations.map(({ orderedAt }) => orderedAt)
  const [myItems, otherItems] = [toList<string>(mine), toList<string>(other)]
  const items = isOtherFieldLater(orderTimes, isOtherLater)
    ? mergeKeys(otherItems, myItems)
    : mergeKeys(myItems, otherItems)
  const removedItems = new Set(
    compilations.flatMap((compilation) => toList<string>(compilation.removedItems)),
  )
  return items.filter((id) => !removedItems.has(id))
}

/**
 * Chooses the value that was changed last, even if the other document was saved later: adding an excerpt on one
 * device must not undo a new title from another one.
 */
const createLatestValueMerger =
  (field: 'title' | 'description' | 'coverFileName' | 'default'): FieldMerger =>
  (mine, other, isOtherLater, documents) => {
    const times = documents.map((document) => (document as CompilationDocument).fieldTimes?.[field])
    return isOtherFieldLater(times, isOtherLater) ? other : mine
  }

/**
 * Chooses the value of the version that has a public link. A compilation that was shared on one device remains shared.
 * `sharingUrl` and `sharingId` belong together, so both are taken from the same version.
 */
const createSharingMerger =
  (field: 'sharingUrl' | 'sharingId'): FieldMerger =>
  (_mine, _other, isOtherLater, documents) => {
    const [mine, other] = documents as [CompilationDocument, CompilationDocument]
    const newestFirst = isOtherLater ? [other, mine] : [mine, other]
    const shared =
      newestFirst.find(({ sharingUrl }) => sharingUrl) ??
      // Neither version has a link yet, but one may have a `sharingId`, which is saved before the link.
      newestFirst.find((each) => each[field])
    return shared?.[field]
  }

export const compilationMergers: Record<string, FieldMerger> = {
  items: mergeCompilationItems,
  removedItems: mergeIds,
  orderedAt: chooseLatestTime,
  title: createLatestValueMerger('title'),
  description: createLatestValueMerger('description'),
  coverFileName: createLatestValueMerger('coverFileName'),
  default: createLatestValueMerger('default'),
  fieldTimes: mergeTimes,
  sharingUrl: createSharingMerger('sharingUrl'),
  sharingId: createSharingMerger('sharingId'),
}
