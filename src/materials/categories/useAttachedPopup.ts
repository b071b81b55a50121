import { nextTick, onBeforeUnmount, onMounted } from 'vue'
import { AppConstants } from '@/core/constants/AppConstants'
import { LayoutCoordinator } from '@/core/LayoutCoordinator'

interface AttachedPopup {
  contentClass: string
  /** The popup is shown above the element with this class, and has the same width. */
  attachedToElClass: string
  /** Whether another popup replaces this one for the moment. Clicks there must not close this one. */
  isHidden: () => boolean
  close: () => void
}

const findByClass = (className: string): HTMLElement | null =>
  document.querySelector(`.${CSS.escape(className)}`)

/** In px. The minimum distance between the popup and the top of the window. */
const MARGIN = 8

function positionPopup({ contentClass, attachedToElClass }: AttachedPopup): void {
  const popup = findByClass(contentClass)
  const attachedTo = findByClass(attachedToElClass)
  if (!popup || !attachedTo) return
  const { top, left, width } = attachedTo.getBoundingClientRect()
  popup.style.bottom = `${innerHeight - top}px`
  popup.style.left = `${left}px`
  popup.style.width = `${width}px`
  popup.style.setProperty('--space-above', `${top - MARGIN}px`)
}

/**
 * Positions a popup above a part of the note editor, and closes it when the user clicks anywhere else. `Popup` does not
 * report clicks in the note editor as clicks outside, because the editor is a popup, too.
 *
 * Returns the initial width of the popup, in px. `positionPopup` updates it when the window is resized.
 */
export function useAttachedPopup(popup: AttachedPopup): { width: number } {
  const { contentClass, isHidden, close } = popup

  function closeOnOutsideClick({ target }: MouseEvent): void {
    const isOutside = target instanceof Element && target.isConnected && !target.closest(`.${contentClass}`)
    if (isOutside && !isHidden()) close()
  }

  onMounted(async () => {
    // When the window is resized, the note editor must get its new position first.
    LayoutCoordinator.register({ id: contentClass, layout: () => void nextTick(() => positionPopup(popup)) })
    // The click that has opened the popup is still being handled, and must not close it.
    setTimeout(() => document.addEventListener('click', closeOnOutsideClick))
    await nextTick()
    positionPopup(popup)
  })
  onBeforeUnmount(() => {
    LayoutCoordinator.unregister(contentClass)
    // Also delayed. Otherwise, the listener would be removed before it is added if the popup closes immediately.
    setTimeout(() => document.removeEventListener('click', closeOnOutsideClick))
  })
  return { width: findByClass(popup.attachedToElClass)?.offsetWidth || AppConstants.SMALL_POPUP_NARROW_WIDTH }
}
