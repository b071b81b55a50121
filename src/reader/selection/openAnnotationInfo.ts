import { nextTick } from 'vue'
import { PopupNames } from '@/core/constants/navigation/PopupNames'
import type { AppStore } from '@/core/readerStore'
import { localize } from '@/i18n/LocalizationService'
import type { InfoPopupRequest } from '@/reader/parts/ReaderParts'
import { ContentDomUtils } from '@/reader/text/ContentDomUtils'

const FIRST_CLASS = 'info-first-ann'
const LAST_CLASS = 'info-last-ann'
const ID_MARKER = ContentDomUtils.getAnnotationIdMarker()

/** The popup finds its place by the first and the last piece of the annotation. */
function markEnds(root: ParentNode, annotationId: string): void {
  for (const name of [FIRST_CLASS, LAST_CLASS]) {
    root.querySelectorAll(`.${name}`).forEach(({ classList }) => classList.remove(name))
  }
  const pieces = [...root.querySelectorAll(`[${ID_MARKER}]`)].filter(
    (piece) => piece.getAttribute(ID_MARKER) === annotationId,
  )
  pieces[0]?.classList.add(FIRST_CLASS)
  pieces.at(-1)?.classList.add(LAST_CLASS)
}

/** Shows the annotations on which the reader has pressed. */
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
  if (isOpen(name)) await store.dispatch('ManagePopupStore/closePopup', { name })
  if (isOpen(PopupNames.CREATE_ANNOTATION_POPUP)) return
  markEnds(root, lastId)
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
