import { ReaderLayoutConstants } from '@/core/constants/reader/ReaderLayoutConstants'

export interface PopupMeasurements {
  /** Where the marked text begins and ends, in px of the window. */
  top: number
  bottom: number
  windowHeight: number
  popupHeight: number
  marginTop: number
  marginBottom: number
}

/** Below the marked text, else above it; nothing where there is no room for either. */
export function getInfoPopupPosition(room: PopupMeasurements): { top?: string; bottom?: string } {
  const { top, bottom, windowHeight, marginTop, marginBottom } = room
  const height = room.popupHeight + marginTop + marginBottom
  if (windowHeight - bottom - ReaderLayoutConstants.PROGRESS_TOOLBAR_HEIGHT > height) {
    return { top: `${bottom - marginTop}px` }
  }
  if (top - ReaderLayoutConstants.TOOLBAR_HEIGHT > height) {
    return { bottom: `${windowHeight - top - marginBottom}px` }
  }
  return {}
}
