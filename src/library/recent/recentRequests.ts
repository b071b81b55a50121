import { AppModes, type AppMode } from '@/core/constants/application/AppModes'
import type { ServiceResponse } from '@/data/ServiceResponse'
import { RequestService } from '@/data/RequestService'
import { toRecentEntry, type RecentEntry, type RecentItemKey } from '@/library/recent/RecentItem'

export interface RecentDocument {
  books?: RecentEntry[]
  compilations?: RecentEntry[]
}

const sendRequest = <Data>(
  method: string,
  action: string,
  appMode: AppMode,
  data?: object,
): Promise<ServiceResponse<Data>> =>
  RequestService.request(method, 'UserPublication', action, data, {
    forceOnline: appMode === AppModes.EDITOR,
  })

/** Requests for the user's recent publications. For editors, they always go to the server. */
export const recentRequests = {
  /** Returns null if the server refuses the request, and throws if no connection is possible. */
  async fetchItems(appMode: AppMode): Promise<RecentDocument | null> {
    const { ok, data } = await sendRequest<RecentDocument>('get', 'getRecentBooks', appMode)
    return ok ? data : null
  },

  /** Throws if the change was not saved. */
  async changeItem(
    action: 'update' | 'remove',
    item: RecentItemKey,
    appMode: AppMode,
  ): Promise<RecentEntry | null> {
    const change = { userPublication: toRecentEntry(item) }
    const { ok, data } = await sendRequest<RecentEntry>('post', action, appMode, change)
    if (!ok) throw new Error(`The recent publications were not changed: ${action} ${item.id}`)
    return data
  },
}
