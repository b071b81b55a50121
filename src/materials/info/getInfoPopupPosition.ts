import { ReaderLayoutConstants } from '@/core/constants/reader/ReaderLayoutConstants'

/** All values are in px. */
export interface PopupMeasurements {
  /** The position of the annotated text in the window. */
  top: number
  bottom: number
  windowHeight: number
  popupHeight: number
  marginTop: number
  marginBottom: number
}

/**
 * Returns the CSS position of the info popup: below the annotated text or, if there is not enough space, above it. If
 * there is not enough space there either, returns an empty object. The margins are subtracted, because CSS adds them to
 * the position.
 */
export function getInfoPopupPosition(measurements: PopupMeasurements): { top?: string; bottom?: string } {
  const { top, bottom, windowHeight, popupHeight, marginTop, marginBottom } = measurements
  const neededHeight = popupHeight + marginTop + marginBottom
  if (windowHeight - bottom - ReaderLayoutConstants.PROGRESS_TOOLBAR_HEIGHT > neededHeight) {
    return { top: `${bottom - marginTop}px` }
  }
  if (top - ReaderLayoutConstants.TOOLBAR_HEIGHT > neededHeight) {
    return { bottom: `${windowHeight - top - marginBottom}px` }
  }
  return {}
}
