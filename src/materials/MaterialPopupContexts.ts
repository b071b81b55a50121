import type { PopupName, PopupNames } from '@/core/constants/navigation/PopupNames'
import type { AnnotationCategory } from '@/materials/records/AnnotationCategory'
import type { EssayTaskView } from '@/materials/study/ParagraphMaterialView'

declare module '@/controls/popups/PopupContexts' {
  interface PopupContexts {
    [PopupNames.ANNOTATION_INFO_POPUP]: {
      annotationIds: string[]
      /** The popup is shown above the element with the first class, or below the element with the second one. */
      firstAttachableElementClass: string
      secondAttachableElementClass: string
      blockId: string
      paraId: string
      /** Whether the popup was opened from a list in the side panel. */
      openFromExtras: boolean
    }
    /** In the names of popups, "tag" means a category. */
    [PopupNames.TAGS_POPUP]: {
      /** The popup is shown above the element with this class, and has the same width. */
      attachedToElClass: string
      activeCategoryId: number | ''
    }
    [PopupNames.CREATE_CATEGORY]: {
      /** False for a new category. */
      isEditMode: boolean
      /** The popup is shown above the element with this class, and has the same width. */
      attachedToElClass: string
      /** The popup that is hidden until this one closes. */
      parentPopup: PopupName
      /** An empty object for a new category. */
      categoryToEdit: Partial<AnnotationCategory>
    }
    /** `parentPopup` is hidden until this popup closes. */
    [PopupNames.DELETE_TAG]: { category: AnnotationCategory; parentPopup: PopupName }
    /** Without `data`, the popup creates a new task. */
    [PopupNames.ESSAY_TASK_POPUP]: { data?: EssayTaskView }
    [PopupNames.TEST_EDITOR]: { id: string }
    [PopupNames.BOOKMARK_POPUP]: {
      /** The bookmark that is highlighted in the list. */
      activeId: string
    }
  }
}
