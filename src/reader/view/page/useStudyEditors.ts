import { shallowRef } from 'vue'
import { PopupNames } from '@/core/constants/navigation/PopupNames'
import { useAppStore } from '@/core/readerStore'
import { type ParaNoteMenuParams, ReaderMenuParamsFactory } from '@/reader/parts/ReaderMenuParamsFactory'
import type { MaterialEvent } from '@/reader/publication/events/MaterialEvent'
import type { ContextMenuEvent } from '@/reader/selection/menu/ContextMenuEvent'

/**
 * Opens the editors of study material, which `StudyEditors.vue` renders. The editor of a paragraph note is open while
 * `paraNote` is set. Those of essay tasks and tests are popups with `shown: false`, so that `PopupHost` does not render
 * them, too.
 */
export function useStudyEditors() {
  const store = useAppStore()
  const { getters } = store
  /** The parameters of the open paragraph note editor. While it is open, it cannot be opened for another paragraph. */
  const paraNote = shallowRef<ParaNoteMenuParams>()
  /** The top of the selection menu, in px. The editor of a new note opens there. */
  let menuTop = 0

  const createEditorParams = (paragraphId: string): ParaNoteMenuParams =>
    ReaderMenuParamsFactory.createParaNoteMenuParams({
      paragraphId,
      reqParams: getters['MaterialsStore/getReqParams'],
    })

  /** A click that was made with a key has no coordinates. The editor then opens below the button. */
  function getEditorPosition({ x, y, target }: MouseEvent): { top: number; left: number } {
    if (x || y || !(target instanceof Element)) return { top: y, left: x }
    const { bottom, left } = target.getBoundingClientRect()
    return { top: bottom, left }
  }

  function editParaNote({ materialData, eventData }: MaterialEvent): void {
    if (paraNote.value) return
    paraNote.value = createEditorParams(materialData.paragraphId ?? '')
      .setEditMode()
      .changeParagraphNote(materialData)
      .changeMenuPosition(eventData ? getEditorPosition(eventData) : { top: 0, left: 0 })
  }

  async function addTest(action: 'addQuiz' | 'addFlashcard', paraId: string): Promise<void> {
    const bookId = getters['OpenParameterStore/getPublicationId']
    const id = await store.dispatch(`MaterialsStore/${action}`, { bookId, paraId })
    const name = PopupNames.TEST_EDITOR
    await store.dispatch('ManagePopupStore/openPopup', { name, shown: false, popupContext: { id } })
  }

  /** Handles the entries of the selection menu that add study material to the first selected paragraph. */
  function handleMenuEvent(event: ContextMenuEvent): void {
    const locator = getters['MaterialsStore/getSelectedLocator']
    if (event.type === 'readyElementPosition') menuTop = event.data.top
    if (!locator) return
    const paraId = locator.startLocator.prefixedParagraphId
    switch (event.type) {
      case 'addParaNote': {
        if (paraNote.value) break
        const position = { top: menuTop, left: innerWidth / 2 }
        paraNote.value = createEditorParams(paraId).setAddMode().changeMenuPosition(position)
        break
      }
      case 'addEssayTask':
        // `StudyEditors.vue` adds the selected paragraph.
        void store.dispatch('ManagePopupStore/openPopup', {
          name: PopupNames.ESSAY_TASK_POPUP,
          shown: false,
          popupContext: {},
        })
        break
      case 'addQuizTask':
        void addTest('addQuiz', paraId)
        break
      case 'addFlashcardTask':
        void addTest('addFlashcard', paraId)
    }
  }

  return { paraNote, editParaNote, handleMenuEvent }
}
