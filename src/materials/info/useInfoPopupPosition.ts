import { nextTick, onMounted } from 'vue'
import type { PopupContext } from '@/controls/popups/PopupContexts'
import type { PopupNames } from '@/core/constants/navigation/PopupNames'
import { getLogger } from '@/core/logging/Logger'
import { getInfoPopupPosition } from '@/materials/info/getInfoPopupPosition'

type Context = PopupContext<typeof PopupNames.ANNOTATION_INFO_POPUP>

const SIDEBAR = '.annotation-sidebar'

const logger = getLogger('AnnInfoPopup')

/** The names may be compound, as "chip.active" is. */
function findAttached(className: string): Element | null {
  const selector = className.split('.').map((name) => `.${CSS.escape(name)}`)
  return className ? document.querySelector(selector.join('')) : null
}

/** Stands the popup at the marked text; its marks may be drawn anew meanwhile, and then it stays where it is. */
export function useInfoPopupPosition(context: Context, contentClass: string, isNarrow: boolean): () => void {
  const { firstAttachableElementClass: firstClass, secondAttachableElementClass: lastClass } = context
  const find = (): [Element | null, Element | null] => [findAttached(firstClass), findAttached(lastClass)]

  onMounted(async () => {
    await nextTick()
    const [first, last] = find()
    const popup = document.querySelector<HTMLElement>(`.${contentClass}`)
    if (!first || !last || !popup) {
      logger.error(`No first or last attachable elements: firstEl(${first}), lastEl(${last})`)
      return
    }
    const style = getComputedStyle(popup)
    const read = (margin: string): number =>
      Number.parseFloat(style.getPropertyValue(`margin-${margin}`)) || 0
    const { top, left } = first.getBoundingClientRect()
    const width = popup.offsetWidth + read('left') + read('right')
    const place = getInfoPopupPosition({
      top,
      bottom: last.getBoundingClientRect().bottom,
      windowHeight: innerHeight,
      popupHeight: popup.offsetHeight,
      marginTop: read('top'),
      marginBottom: read('bottom'),
    })
    Object.assign(popup.style, place)
    if (context.openFromExtras && !isNarrow) popup.style.left = style.marginLeft
    if (first.closest(SIDEBAR)) {
      Object.assign(popup.style, width + left > innerWidth ? { right: '0px' } : { left: `${left}px` })
    }
  })

  return () => {
    const [first, last] = find()
    if (context.openFromExtras || !first || !last) return
    first.classList.remove(firstClass)
    last.classList.remove(lastClass)
  }
}
