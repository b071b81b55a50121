import { nextTick, onMounted } from 'vue'
import type { PopupContext } from '@/controls/popups/PopupContexts'
import type { PopupNames } from '@/core/constants/navigation/PopupNames'
import { getLogger } from '@/core/logging/Logger'
import { getInfoPopupPosition } from '@/materials/info/getInfoPopupPosition'

type Context = PopupContext<typeof PopupNames.ANNOTATION_INFO_POPUP>

/** The margin next to a paragraph, with its notes. */
const MARGIN = '.annotation-sidebar'

const logger = getLogger('AnnInfoPopup')

/** Finds the element that has all of these classes, which are separated by dots, such as "chip-item.active". */
function findByClasses(className: string): Element | null {
  const selector = className.split('.').map((name) => `.${CSS.escape(name)}`)
  return className ? document.querySelector(selector.join('')) : null
}

/**
 * Moves the info popup next to the annotated text or the chip that was clicked. The reader has marked the text with
 * temporary classes. Returns a function that removes them, which must be called when the popup closes.
 */
export function useInfoPopupPosition(context: Context, contentClass: string, isNarrow: boolean): () => void {
  const { firstAttachableElementClass: firstClass, secondAttachableElementClass: lastClass } = context
  /** For a chip, both are the same element. */
  const findFirst = (): Element | null => findByClasses(firstClass)
  const findLast = (): Element | null => findByClasses(lastClass)

  onMounted(async () => {
    await nextTick()
    const first = findFirst()
    const last = findLast()
    const popup = document.querySelector<HTMLElement>(`.${contentClass}`)
    if (!first || !last || !popup) {
      logger.error(`No first or last attachable elements: firstEl(${first}), lastEl(${last})`)
      return
    }
    const style = getComputedStyle(popup)
    const getMargin = (side: string): number =>
      Number.parseFloat(style.getPropertyValue(`margin-${side}`)) || 0
    const { top, left } = first.getBoundingClientRect()
    const width = popup.offsetWidth + getMargin('left') + getMargin('right')
    const position = getInfoPopupPosition({
      top,
      bottom: last.getBoundingClientRect().bottom,
      windowHeight: innerHeight,
      popupHeight: popup.offsetHeight,
      marginTop: getMargin('top'),
      marginBottom: getMargin('bottom'),
    })
    Object.assign(popup.style, position)
    // Shows the popup above the side panel, which is at the left edge of the window.
    if (context.openFromExtras && !isNarrow) popup.style.left = style.marginLeft
    // Aligns the popup with the marker or chip that was clicked, unless it would extend beyond the window.
    if (first.closest(MARGIN)) {
      Object.assign(popup.style, width + left > innerWidth ? { right: '0px' } : { left: `${left}px` })
    }
  })

  return () => {
    const first = findFirst()
    const last = findLast()
    if (context.openFromExtras || !first || !last) return
    // This does not change a chip in the margin, because "chip-item.active" is not a single class.
    first.classList.remove(firstClass)
    last.classList.remove(lastClass)
  }
}
