import { nextTick, onBeforeUnmount, onMounted } from 'vue'
import { AppConstants } from '@/core/constants/AppConstants'
import { LayoutCoordinator } from '@/core/LayoutCoordinator'

interface AttachedPopup {
  contentClass: string
  /** The popup stands above the element of this class, as wide as that. */
  attachedToElClass: string
  isHidden: () => boolean
  close: () => void
}

const find = (className: string): HTMLElement | null => document.querySelector(`.${CSS.escape(className)}`)

/** In px: below the window's upper edge. */
const MARGIN = 8

function place({ contentClass, attachedToElClass }: AttachedPopup): void {
  const [popup, attached] = [find(contentClass), find(attachedToElClass)]
  if (!popup || !attached) return
  const { top, left, width } = attached.getBoundingClientRect()
  popup.style.bottom = `${innerHeight - top}px`
  popup.style.left = `${left}px`
  popup.style.width = `${width}px`
  popup.style.setProperty('--room-above', `${top - MARGIN}px`)
}

/**
 * A small popup above a block of the note editor. Any press beside it closes it, also one in the dialog below it,
 * which the frame of the popups takes for no press outside.
 */
export function useAttachedPopup(popup: AttachedPopup): { width: number } {
  const { contentClass, isHidden, close } = popup

  function closeFromOutside({ target }: MouseEvent): void {
    const isOutside = target instanceof Element && target.isConnected && !target.closest(`.${contentClass}`)
    if (isOutside && !isHidden()) close()
  }

  onMounted(async () => {
    // The editor below it follows the window first.
    LayoutCoordinator.register({ id: contentClass, layout: () => void nextTick(() => place(popup)) })
    // The press that has opened it still goes on.
    setTimeout(() => document.addEventListener('click', closeFromOutside))
    await nextTick()
    place(popup)
  })
  onBeforeUnmount(() => {
    LayoutCoordinator.unregister(contentClass)
    setTimeout(() => document.removeEventListener('click', closeFromOutside))
  })
  return { width: find(popup.attachedToElClass)?.offsetWidth || AppConstants.SMALL_POPUP_NARROW_WIDTH }
}
