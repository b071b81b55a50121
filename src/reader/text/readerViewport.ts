import { ReaderLayoutConstants } from '@/core/constants/reader/ReaderLayoutConstants'
import { Utils } from '@/core/utilities/Utils'

const { TOOLBAR_HEIGHT, PROGRESS_TOOLBAR_HEIGHT } = ReaderLayoutConstants

/** Where the text is seen: between the toolbars, which grow by the insets of a phone. */
export const readerViewport = {
  getTop: (): number => TOOLBAR_HEIGHT + Utils.getSafeAreaInsetTop(),
  getBottom: (): number => window.innerHeight - PROGRESS_TOOLBAR_HEIGHT - Utils.getSafeAreaInsetBottom(),
}
