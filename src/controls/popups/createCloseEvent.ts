import { PopupEvents } from '@/core/constants/navigation/PopupEvents'
import type { PopupName } from '@/core/constants/navigation/PopupNames'

/** The `popupEvent` with which a popup closes itself. */
export interface PopupCloseEvent {
  type: typeof PopupEvents.CLOSE
  data: { name: PopupName }
}

export const createCloseEvent = (name: PopupName): PopupCloseEvent => ({
  type: PopupEvents.CLOSE,
  data: { name },
})
