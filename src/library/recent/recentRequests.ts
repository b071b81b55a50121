import { AppModes, type AppMode } from '@/core/constants/application/AppModes'
import type { ServiceResponse } from '@/data/ServiceResponse'
import { RequestService } from '@/data/RequestService'
import { toRecentEntry, type RecentEntry, type RecentItemKey } from '@/library/recent/RecentItem'

export interface RecentDocument {
  books?: RecentEntry[]
  compilations?: RecentEntry[]
}

const request = <Data>(
  method: string,
  action: string,
  appMode: AppMode,
  data?: object,
): Promise<ServiceResponse<Data>> =>
  RequestService.request(method, 'UserPublication', action, data, {
    forceOnline: appMode === AppModes.EDITOR,
  })

/** The user's recent publications, as the device or the server keeps them. */
export const recentRequests = {
  async fetchItems(appMode: AppMode): Promise<RecentDocument | null> {
    const { ok, data } = await request<RecentDocument>('get', 'getRecentBooks', appMode)
    return ok ? data : null
  },

  /** Fails when nobody has made the change. */
  async changeItem(
    action: 'update' | 'remove',
    item: RecentItemKey,
    appMode: AppMode,
  ): Promise<RecentEntry | null> {
    const change = { userPublication: toRecentEntry(item) }
    const { ok, data } = await request<RecentEntry>('post', action, appMode, change)
    if (!ok) throw new Error(`The recent publications were not changed: ${action} ${item.id}`)
    return data
  },
}
