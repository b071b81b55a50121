import type { PopupName, PopupNames } from '@/core/constants/navigation/PopupNames'
import type { AnnotationCategory } from '@/materials/records/AnnotationCategory'
import type { EssayTaskView } from '@/materials/study/ParagraphMaterialView'

declare module '@/controls/popups/PopupContexts' {
  interface PopupContexts {
    [PopupNames.ANNOTATION_INFO_POPUP]: {
      annotationIds: string[]
      /** The popup stands below the second element or above the first one; each is the only one of its class. */
      firstAttachableElementClass: string
      secondAttachableElementClass: string
      blockId: string
      paraId: string
      /** Whether a list of the side panel has opened it. */
      openFromExtras: boolean
    }
    [PopupNames.TAGS_POPUP]: {
      /** The popup stands above the element of this class, as wide as that. */
      attachedToElClass: string
      activeCategoryId: number | ''
    }
    [PopupNames.CREATE_CATEGORY]: {
      isEditMode: boolean
      attachedToElClass: string
      /** Hidden meanwhile. */
      parentPopup: PopupName
      /** Empty for a new one. */
      categoryToEdit: Partial<AnnotationCategory>
    }
    [PopupNames.DELETE_TAG]: { category: AnnotationCategory; parentPopup: PopupName }
    /** Without a task a new one is written. */
    [PopupNames.ESSAY_TASK_POPUP]: { data?: EssayTaskView }
    [PopupNames.TEST_EDITOR]: { id: string }
    [PopupNames.BOOKMARK_POPUP]: {
      /** The bookmark that the list shows as chosen. */
      activeId: string
    }
  }
}
