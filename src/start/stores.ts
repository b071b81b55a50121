import { ManagePopupStore } from '@/controls/popups/ManagePopupStore'
import type { StoreModule } from '@/core/store'
import { OpenManagePublicationsStore } from '@/layouts/OpenManagePublicationsStore'
import { ZoomStore } from '@/layouts/ZoomStore'
import { RecentBookStore } from '@/library/RecentBookStore'
import { UserStore } from '@/session/UserStore'
import { ContextStore } from '@/start/ContextStore'

/** Every store module of the application, registered when it is created. */
export const stores: Record<string, StoreModule> = {
  ContextStore,
  ManagePopupStore,
  OpenManagePublicationsStore,
  RecentBookStore,
  UserStore,
  ZoomStore,
}
