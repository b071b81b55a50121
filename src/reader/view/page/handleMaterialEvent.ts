import type { PopupContext } from '@/controls/popups/PopupContexts'
import { ChangeTaskTypes } from '@/core/constants/materials/ChangeTaskTypes'
import { MaterialTypes } from '@/core/constants/materials/MaterialTypes'
import { PopupNames } from '@/core/constants/navigation/PopupNames'
import { getLogger } from '@/core/logging/Logger'
import type { AppStore } from '@/core/readerStore'
import { localize } from '@/i18n/LocalizationService'
import type { MaterialEvent } from '@/reader/publication/events/MaterialEvent'

const logger = getLogger('PresentPublication')

const labels = {
  [MaterialTypes.ESSAY_TASK]: 'Essay.label',
  [MaterialTypes.QUIZ]: 'ManageTest.Quiz.Label',
  [MaterialTypes.FLASHCARD]: 'ManageTest.Flashcard.Label',
}

/** Asks the user for confirmation. If they confirm, the handler in `confirmDeletions.ts` deletes the material. */
const confirmDeletion = (store: AppStore, type: keyof typeof labels, data: { id: string }): Promise<void> =>
  store.dispatch('ManagePopupStore/openPopup', {
    name: PopupNames.CONFIRM_POPUP,
    popupContext: {
      title: localize('PopupDelete.content.text', { obj: localize(labels[type]) }),
      type,
      data,
    },
  })

/** Opens the editor of an essay task. `shown` is false, because `StudyEditors.vue` renders it, not `PopupHost`. */
const openEssayTaskEditor = (store: AppStore, data: { id: string }): Promise<void> =>
  store.dispatch('ManagePopupStore/openPopup', {
    name: PopupNames.ESSAY_TASK_POPUP,
    shown: false,
    popupContext: { data: data as PopupContext<typeof PopupNames.ESSAY_TASK_POPUP>['data'] },
  })

/**
 * Handles clicks on the buttons of the study material that is shown between the paragraphs. The tiles of quizzes and
 * flashcards open their editor themselves, so only their deletion is handled here.
 */
export async function handleMaterialEvent(
  store: AppStore,
  event: MaterialEvent,
  editParaNote: (event: MaterialEvent) => void,
): Promise<void> {
  const { materialType, task, materialData } = event
  switch (materialType) {
    case MaterialTypes.PARA_NOTE:
      editParaNote(event)
      break
    case MaterialTypes.QUIZ:
    case MaterialTypes.FLASHCARD:
      if (task === ChangeTaskTypes.DELETE) await confirmDeletion(store, materialType, materialData)
      break
    case MaterialTypes.ESSAY_TASK:
      if (task === ChangeTaskTypes.DELETE) await confirmDeletion(store, materialType, materialData)
      else if (task === ChangeTaskTypes.CHANGE) await openEssayTaskEditor(store, materialData)
      break
    case MaterialTypes.ESSAY:
      // At present, essays are not shown in the text, and these two actions do nothing.
      if (task === ChangeTaskTypes.CHANGE) {
        await store.dispatch('MaterialsStore/changeEssayText', { essay: materialData })
      } else if (task === ChangeTaskTypes.ADD) {
        await store.dispatch('MaterialsStore/completeEssay', { essay: materialData })
      }
      break
    default:
      logger.warn(`Unsupported material type in Present publication: ${materialType}`)
  }
}
