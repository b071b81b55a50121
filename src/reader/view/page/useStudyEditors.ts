import { shallowRef } from 'vue'
import { PopupNames } from '@/core/constants/navigation/PopupNames'
import { useAppStore } from '@/core/readerStore'
import { type ParaNoteMenuParams, ReaderMenuParamsFactory } from '@/reader/parts/ReaderMenuParamsFactory'
import type { MaterialEvent } from '@/reader/publication/events/MaterialEvent'
import type { ContextMenuEvent } from '@/reader/selection/menu/ContextMenuEvent'

/** Opens what is written between the paragraphs. Essay tasks and tests are opened through the popup store. */
export function useStudyEditors() {
  const store = useAppStore()
  const { getters } = store
  /** What the menu of a paragraph's note was opened with. Until it is closed, its text belongs to that paragraph. */
  const paraNote = shallowRef<ParaNoteMenuParams>()
  /** Of the selection menu, which a new note replaces. */
  let menuTop = 0

  const createParaNote = (paragraphId: string): ParaNoteMenuParams =>
    ReaderMenuParamsFactory.createParaNoteMenuParams({
      paragraphId,
      reqParams: getters['MaterialsStore/getReqParams'],
    })

  /** A press by key has no place of its own. */
  function placeOf({ x, y, target }: MouseEvent): { top: number; left: number } {
    if (x || y || !(target instanceof Element)) return { top: y, left: x }
    const { bottom, left } = target.getBoundingClientRect()
    return { top: bottom, left }
  }

  function editParaNote({ materialData, eventData }: MaterialEvent): void {
    if (paraNote.value) return
    paraNote.value = createParaNote(materialData.paragraphId ?? '')
      .setEditMode()
      .changeParagraphNote(materialData)
      .changeMenuPosition(eventData ? placeOf(eventData) : { top: 0, left: 0 })
  }

  async function addTest(action: 'addQuiz' | 'addFlashcard', paraId: string): Promise<void> {
    const bookId = getters['OpenParameterStore/getPublicationId']
    const id = await store.dispatch(`MaterialsStore/${action}`, { bookId, paraId })
    const name = PopupNames.TEST_EDITOR
    await store.dispatch('ManagePopupStore/openPopup', { name, shown: false, popupContext: { id } })
  }

  /** What the selection menu may ask for at the paragraph in which the selection begins. */
  function handleMenuEvent(event: ContextMenuEvent): void {
    const locator = getters['MaterialsStore/getSelectedLocator']
    if (event.type === 'readyElementPosition') menuTop = event.data.top
    if (!locator) return
    const paraId = locator.startLocator.prefixedParagraphId
    switch (event.type) {
      case 'addParaNote': {
        if (paraNote.value) break
        const place = { top: menuTop, left: innerWidth / 2 }
        paraNote.value = createParaNote(paraId).setAddMode().changeMenuPosition(place)
        break
      }
      case 'addEssayTask':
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
