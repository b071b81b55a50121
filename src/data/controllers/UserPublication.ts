import { AppConstants } from '@/core/constants/AppConstants'
import { getLogger } from '@/core/logging/Logger'
import { describeFailure } from '@/data/agent/agentFailures'
import type { DocumentContext } from '@/data/controllers/OfflineHandler'
import { changeDocument } from '@/data/documents/changeDocument'
import { documentIds, documentPrefixes } from '@/data/documents/documentIds'
import { getTimeAfter } from '@/data/documents/getTimeAfter'
import { loadSingleDocument } from '@/data/documents/loadSingleDocument'
import {
  createRecentItem,
  findRecentFieldNames,
  parseRecentLists,
  type RecentLists,
  type RecentRecord,
} from '@/data/documents/recentItems'
import type { RecentBookDocument, RecentItem } from '@/data/documents/UserDocuments'

interface RecentRequest {
  userPublication: RecentRecord
}

const logger = getLogger('UserPublication')

const loadRecentItems = ({ userRW, owner }: DocumentContext): Promise<RecentBookDocument | undefined> =>
  loadSingleDocument(userRW, documentPrefixes.recentBook, documentIds.recentBook(owner))

/**
 * Changes the lists of recent items. If they were stored under an older id, they are saved under the owner's id and the
 * old document is deleted.
 */
async function changeRecentLists(
  { userRW, owner }: DocumentContext,
  previous: RecentBookDocument | undefined,
  change: (lists: RecentLists) => RecentLists,
): Promise<void> {
  const id = documentIds.recentBook(owner)
  await changeDocument<RecentBookDocument>(userRW, id, (stored) => ({
    type: 'RecentBook',
    userId: owner,
    ...change(parseRecentLists(stored ?? previous)),
  }))
  if (!previous || previous._id === id) return
  // The caller need not wait for this, because `loadRecentItems` now finds the new document first.
  changeDocument(userRW, previous._id, (stored) => stored && { _deleted: true }).catch((error) =>
    logger.error(`Error deleting obsolete doc: ${describeFailure(error)}`),
  )
}

function removeItem(lists: RecentLists, item: RecentRecord): RecentLists {
  const fieldNames = findRecentFieldNames(item.publicationType)
  if (!fieldNames) return lists
  const { list, key } = fieldNames
  return { ...lists, [list]: lists[list].filter((entry) => String(entry[key]) !== String(item[key])) }
}

/** Adds an item at the beginning of its list. */
function addItem(lists: RecentLists, item: RecentItem): RecentLists {
  const list = findRecentFieldNames(item.publicationType)?.list
  if (!list) return lists
  const otherItems = removeItem(lists, item)[list]
  return { ...lists, [list]: [item, ...otherItems].slice(0, AppConstants.RECENT_ITEMS_LIMIT) }
}

const getLastOpeningTime = (lists: RecentLists): number =>
  Math.max(0, ...Object.values(lists).flatMap((items) => items.map(({ lastOpenedAt }) => lastOpenedAt)))

/** The publications that the user opened last, in one list for each type. */
export const UserPublication = {
  getRecentBooks: (_data: unknown, context: DocumentContext): Promise<RecentBookDocument | undefined> =>
    loadRecentItems(context),

  async update(
    { userPublication }: RecentRequest,
    context: DocumentContext,
  ): Promise<RecentItem | undefined> {
    const { lastOpenedAt } = userPublication
    let item: RecentItem | undefined
    await changeRecentLists(context, await loadRecentItems(context), (lists) => {
      // Created here, because its time must be later than those of the stored items.
      item = createRecentItem({
        ...userPublication,
        lastOpenedAt: lastOpenedAt ?? getTimeAfter(getLastOpeningTime(lists)),
      })
      return item ? addItem(lists, item) : lists
    })
    return item
  },

  async remove(
    { userPublication }: RecentRequest,
    context: DocumentContext,
  ): Promise<RecentItem | undefined> {
    const item = createRecentItem(userPublication)
    const previous = await loadRecentItems(context)
    if (!previous) {
      logger.warn('Trying to remove recent item when no recent data in DB.')
      return undefined
    }
    await changeRecentLists(context, previous, (lists) => (item ? removeItem(lists, item) : lists))
    return item
  },
}
