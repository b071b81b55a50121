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
  findRecentKind,
  parseRecentLists,
  type RecentLists,
  type RecentRecord,
} from '@/data/documents/recentItems'
import type { RecentBookDocument, RecentItem } from '@/data/documents/UserDocuments'

interface RecentRequest {
  userPublication: RecentRecord
}

const logger = getLogger('UserPublication')

const readRecent = ({ userRW, owner }: DocumentContext): Promise<RecentBookDocument | undefined> =>
  loadSingleDocument(userRW, documentPrefixes.recentBook, documentIds.recentBook(owner))

/** A document under another id is taken over, and removed once its content stands under the owner's. */
async function changeLists(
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
  changeDocument(userRW, previous._id, (stored) => stored && { _deleted: true }).catch((error) =>
    logger.error(`Error deleting obsolete doc: ${describeFailure(error)}`),
  )
}

function withoutItem(lists: RecentLists, item: RecentRecord): RecentLists {
  const kind = findRecentKind(item.publicationType)
  if (!kind) return lists
  const { list, key } = kind
  return { ...lists, [list]: lists[list].filter((entry) => String(entry[key]) !== String(item[key])) }
}

function withItem(lists: RecentLists, item: RecentItem): RecentLists {
  const list = findRecentKind(item.publicationType)?.list
  if (!list) return lists
  const others = withoutItem(lists, item)[list]
  return { ...lists, [list]: [item, ...others].slice(0, AppConstants.RECENT_ITEMS_LIMIT) }
}

const newestTime = (lists: RecentLists): number =>
  Math.max(0, ...Object.values(lists).flatMap((items) => items.map(({ lastOpenedAt }) => lastOpenedAt)))

/** What the user opened last, of each kind of publication. */
export const UserPublication = {
  getRecentBooks: (_data: unknown, place: DocumentContext): Promise<RecentBookDocument | undefined> =>
    readRecent(place),

  async update({ userPublication }: RecentRequest, place: DocumentContext): Promise<RecentItem | undefined> {
    const { lastOpenedAt } = userPublication
    let item: RecentItem | undefined
    await changeLists(place, await readRecent(place), (lists) => {
      item = createRecentItem({
        ...userPublication,
        lastOpenedAt: lastOpenedAt ?? getTimeAfter(newestTime(lists)),
      })
      return item ? withItem(lists, item) : lists
    })
    return item
  },

  async remove({ userPublication }: RecentRequest, place: DocumentContext): Promise<RecentItem | undefined> {
    const item = createRecentItem(userPublication)
    const previous = await readRecent(place)
    if (!previous) {
      logger.warn('Trying to remove recent item when no recent data in DB.')
      return undefined
    }
    await changeLists(place, previous, (lists) => (item ? withoutItem(lists, item) : lists))
    return item
  },
}
