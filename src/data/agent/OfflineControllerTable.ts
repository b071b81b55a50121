import { BookmarksController } from '@/data/controllers/BookmarksController'
import type { OfflineHandler } from '@/data/controllers/OfflineHandler'

type Method = 'GET' | 'POST' | 'DELETE'

/** What the device answers itself: controller, method, action. */
export const OfflineControllerTable: Record<
  string,
  Partial<Record<Method, Record<string, OfflineHandler>>>
> = {
  BookmarksController: {
    POST: { set: BookmarksController.set },
    DELETE: { deleteBookmark: BookmarksController.deleteBookmark },
  },
}

export function findOfflineHandler(
  method = 'GET',
  controller: string,
  action = '',
): OfflineHandler | undefined {
  const handlers = OfflineControllerTable[controller]?.[method.toUpperCase() as Method]
  return handlers && Object.hasOwn(handlers, action) ? handlers[action] : undefined
}
