import { nextTick } from 'vue'
import { PopupNames } from '@/core/constants/navigation/PopupNames'
import type { AppStore } from '@/core/readerStore'
import { localize } from '@/i18n/LocalizationService'
import type { InfoPopupRequest } from '@/reader/parts/ReaderParts'
import { ContentDomUtils } from '@/reader/text/ContentDomUtils'

const FIRST_CLASS = 'info-first-ann'
const LAST_CLASS = 'info-last-ann'
const ID_ATTRIBUTE = ContentDomUtils.getAnnotationIdMarker()

/** Adds classes to the first and last element of an annotation. The popup is placed next to one of them. */
function markFirstAndLastElement(root: ParentNode, annotationId: string): void {
  for (const name of [FIRST_CLASS, LAST_CLASS]) {
    root.querySelectorAll(`.${name}`).forEach(({ classList }) => classList.remove(name))
  }
  const elements = [...root.querySelectorAll(`[${ID_ATTRIBUTE}]`)].filter(
    (element) => element.getAttribute(ID_ATTRIBUTE) === annotationId,
  )
  elements[0]?.classList.add(FIRST_CLASS)
  elements.at(-1)?.classList.add(LAST_CLASS)
}

/**
 * Opens a popup that shows the annotations in `annotationIds`, which the user has clicked. The popup is placed next to
 * the last of them. After a click on nested annotations, that is the outermost one.
 */
export async function openAnnotationInfo(
  store: AppStore,
  root: ParentNode,
  { annotationIds, blockId, paraId }: InfoPopupRequest,
): Promise<void> {
  const name = PopupNames.ANNOTATION_INFO_POPUP
  const lastId = annotationIds.at(-1)
  if (lastId === undefined) {
    const text = localize('PresentPublication.error.infoPopup')
    await store.dispatch('ManagePopupStore/openToaster', { text })
    return
  }
  const isOpen = store.getters['ManagePopupStore/isPopupOpened']
  // `openPopup` does nothing if the popup is already open, so it could not show other annotations.
  if (isOpen(name)) await store.dispatch('ManagePopupStore/closePopup', { name })
  if (isOpen(PopupNames.CREATE_ANNOTATION_POPUP)) return
  markFirstAndLastElement(root, lastId)
  await nextTick()
  await store.dispatch('ManagePopupStore/openPopup', {
    name,
    popupContext: {
      annotationIds,
      firstAttachableElementClass: FIRST_CLASS,
      secondAttachableElementClass: LAST_CLASS,
      blockId,
      paraId,
      openFromExtras: false,
    },
  })
}
