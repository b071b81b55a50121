import { AppConstants } from '@/core/constants/AppConstants'
import { ReaderLayoutConstants } from '@/core/constants/reader/ReaderLayoutConstants'

/** Returns the height of the progress toolbar in px, or its default height if it is not on the page. */
export function getProgressToolbarHeight(): number {
  const [toolbar] = document.getElementsByClassName(AppConstants.PROGRESS_TOOLBAR_CLASS_NAME)
  return toolbar?.getBoundingClientRect().height ?? ReaderLayoutConstants.PROGRESS_TOOLBAR_HEIGHT
}
