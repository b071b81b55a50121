import { ReaderLayoutConstants } from '@/core/constants/reader/ReaderLayoutConstants'
import { Utils } from '@/core/utilities/Utils'

const { TOOLBAR_HEIGHT, PROGRESS_TOOLBAR_HEIGHT } = ReaderLayoutConstants

/** The area between the toolbars, in which the text is visible. The toolbars include a phone's safe area insets. */
export const readerViewport = {
  getTop: (): number => TOOLBAR_HEIGHT + Utils.getSafeAreaInsetTop(),
  getBottom: (): number => window.innerHeight - PROGRESS_TOOLBAR_HEIGHT - Utils.getSafeAreaInsetBottom(),
}
