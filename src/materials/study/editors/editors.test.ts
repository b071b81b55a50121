/*
 * Checks in a browser how essay tasks and paragraph notes are edited, from opening an editor to
 * the action that reaches the store. Each test first calls `openEditors`, which mounts a small
 * page on a store whose material actions only record their payload. The test then works through
 * the DOM, the popup store or the returned `editors`, and reads from `savedChanges` what would
 * have been saved. Editors open and close asynchronously, so the tests poll the DOM before they go
 * on.
 */
import { expect, test } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { h, nextTick } from 'vue'
import { ManagePopupStore } from '@/controls/popups/ManagePopupStore'
import { wouldReloadLoseText } from '@/controls/popups/unsavedText'
import { PopupNames } from '@/core/constants/navigation/PopupNames'
import { createStoreForTest } from '@/core/createStoreForTest'
import { MaterialsRequest } from '@/data/MaterialsRequest'
import { mountForTest } from '@/layouts/mountForTest'
import { EssayTaskMaterial } from '@/materials/records/EssayTaskMaterial'
import { ParaNoteMaterial } from '@/materials/records/ParaNoteMaterial'
import EssayTaskPopup from '@/materials/study/editors/EssayTaskPopup.vue'
import ParaNoteContextMenu from '@/materials/study/editors/ParaNoteContextMenu.vue'
import { createParagraphMaterial } from '@/materials/study/MaterialsBuilder'
import type { EssayTaskView, ParagraphNoteView } from '@/materials/study/ParagraphMaterialView'
import ParagraphNote from '@/materials/study/tiles/ParagraphNote.vue'
import { setReaderParts } from '@/reader/parts/ReaderParts'
import { InTextRangeLocator, deserialize } from '@/reader/text/LocatorModel'
import StudyEditors from '@/reader/view/page/StudyEditors.vue'
import { useStudyEditors } from '@/reader/view/page/useStudyEditors'

/**
 * Opens a page with a note on paragraph 2, a text selection in paragraph 3, and the editors of study materials.
 * `savedChanges` contains the actions that the editors have dispatched to the store.
 */
async function openEditors() {
  const savedChanges: [action: string, record: object][] = []
  // The actions wrap their record in differently named fields, for example `paraNote` for a new
  // note but `editedParaNote` for a changed one. `field` unwraps it, so that the tests can compare
  // plain records.
  const createAction =
    (action: string, field: string) =>
    async (_store: unknown, payload: object): Promise<void> => {
      savedChanges.push([action, Reflect.get(payload, field) as object])
    }
  // `ManagePopupStore` is the real module, because the tests open and close popups through its
  // actions. The other modules are stubs with just the getters and actions listed here.
  const store = createStoreForTest({
    ContextStore: { getters: { isDeviceBrowser: () => false } },
    ManagePopupStore,
    MediaDetectorStore: { getters: { mediaSize: () => ({ narrow: false }) as never } },
    MaterialsStore: {
      getters: {
        getReqParams: () => MaterialsRequest.createBuilder().setBookId('book').build(),
        getSelectedLocator: () => deserialize('3.0.5') as InTextRangeLocator,
      },
      actions: {
        addEssayTask: createAction('addEssayTask', 'essay'),
        changeEssayTask: createAction('changeEssayTask', 'essay'),
        addParaNote: createAction('addParaNote', 'paraNote'),
        changeParaNote: createAction('changeParaNote', 'editedParaNote'),
      },
    },
    OpenParameterStore: { getters: { getPublicationId: () => 'book' } },
  })
  setReaderParts({ EssayTaskPopup, ParaNoteContextMenu })
  // Assigned in `setup`, which runs during `mountForTest`. It must not be used before that call.
  let editors!: ReturnType<typeof useStudyEditors>
  const note = new ParaNoteMaterial({ id: 'note', paragraphId: 'para_2', note: 'Old' })
  const materialView = createParagraphMaterial(note.type, note) as ParagraphNoteView
  const Page = {
    setup() {
      editors = useStudyEditors()
      const displayRules = { paraNoteContextMenu: true, essayTaskPopup: true }
      // The tile and the editors are connected only through `editors`: an event of the tile sets
      // `paraNote`, and the update handler writes the editor's own changes back, so that the
      // editor can close itself.
      return () => [
        h(ParagraphNote, { materialView, onMaterialEvent: editors.editParaNote }),
        h(StudyEditors, {
          displayRules,
          paraNote: editors.paraNote.value,
          'onUpdate:paraNote': (params) => (editors.paraNote.value = params),
        }),
      ]
    },
  }
  await mountForTest(Page, { store })
  return { store, savedChanges, editors }
}

const find = <E extends HTMLElement>(selector: string) => document.querySelector<E>(selector)
/**
 * Finds a button by its visible text or, if it shows only an icon, by its label. If no button
 * matches, nothing is clicked and no error is thrown, so a wrong text only shows up in a later
 * expectation.
 */
const clickButton = (text: string) =>
  [...document.querySelectorAll('button')]
    .find((button) => button.textContent.trim() === text || button.ariaLabel === text)
    ?.click()

async function enterText(selector: string, text: string): Promise<void> {
  const field = find<HTMLInputElement>(selector)!
  // Setting `value` in a script fires no event. Without the `input` event below, Vue would not
  // notice the new text.
  field.value = text
  field.dispatchEvent(new Event('input', { bubbles: true }))
  await nextTick()
}

const essayTaskDialog = '.essay-task-context-menu'
const wordsLimitField = `${essayTaskDialog} [inputmode=numeric]`

test('a new essay task can only be saved with a topic and a number of words', async () => {
  const { savedChanges, editors } = await openEditors()
  const countInvalidFields = () => document.querySelectorAll(`${essayTaskDialog} .invalid`).length
  editors.handleMenuEvent({ type: 'addEssayTask' })
  await expect.poll(() => find(wordsLimitField)).not.toBeNull()
  await enterText(wordsLimitField, '12a')
  clickButton('Save')
  await expect.poll(countInvalidFields).toBe(2)
  // The spaces around the topic are there to be trimmed: the saved topic is expected to be
  // "Chairs". Entering the topic also takes the number of marked fields from 2 to 0, although the
  // number of words is not touched again until later.
  await enterText(`${essayTaskDialog} input`, ' Chairs ')
  expect(countInvalidFields()).toBe(0)
  expect(savedChanges).toEqual([])
  await enterText(wordsLimitField, '1200')
  clickButton('Save')
  await expect.poll(() => find(wordsLimitField)).toBeNull()
  // The field accepts only three digits.
  const task = { paragraphId: 'para_3', topic: 'Chairs', wordsLimit: 120 }
  expect(savedChanges).toMatchObject([['addEssayTask', task]])
})

test('an existing essay task keeps its id when it is edited, and the Back button closes its editor', async () => {
  const { store, savedChanges } = await openEditors()
  const name = PopupNames.ESSAY_TASK_POPUP
  const task = new EssayTaskMaterial({ _id: 'task', createdAt: 7, topic: 'Old', wordsLimit: 9 })
  const data = createParagraphMaterial(task.type, task) as EssayTaskView
  await store.dispatch('ManagePopupStore/openPopup', { name, shown: false, popupContext: { data } })
  await expect.poll(() => find(wordsLimitField)).not.toBeNull()
  // Nothing was edited, yet saving still dispatches `changeEssayTask`. The record must keep the id
  // and the creation time of the task, or it would be a different task.
  clickButton('Save')
  expect(savedChanges).toMatchObject([['changeEssayTask', { id: 'task', createdAt: 7, topic: 'Old' }]])

  // What the Back button of a phone does.
  await store.dispatch('ManagePopupStore/openPopup', { name, shown: false, popupContext: { data } })
  await expect.poll(() => find(wordsLimitField)).not.toBeNull()
  await store.dispatch('ManagePopupStore/closeLastPopup')
  await expect.poll(() => find(wordsLimitField)).toBeNull()
})

test('the note editor stays inside the window, and does not save an empty note', async () => {
  const { savedChanges, editors } = await openEditors()
  // A click 5 px from the bottom right corner. An editor placed exactly there would reach beyond
  // the window.
  const eventData = new MouseEvent('click', { clientX: innerWidth - 5, clientY: innerHeight - 5 })
  const openEditor = (paragraphId = 'para_2') => {
    const record = new ParaNoteMaterial({ id: 'note', paragraphId, note: 'Old' })
    const materialData = createParagraphMaterial(record.type, record)!
    editors.editParaNote({ materialType: record.type, materialData, eventData })
  }
  const field = '.para-context-menu textarea'
  openEditor()
  // While the editor is missing, the value is undefined and the comparison fails, so this also
  // waits for the editor to open.
  await expect.poll(() => find('.para-context-menu')?.getBoundingClientRect().right).toBeLessThan(innerWidth)
  expect(find('.para-context-menu')!.getBoundingClientRect().bottom).toBeLessThan(innerHeight)
  // A space counts as empty: saving closes the editor without dispatching an action.
  await enterText(field, ' ')
  clickButton('Save')
  await expect.poll(() => find(field)).toBeNull()
  expect(savedChanges).toEqual([])

  openEditor()
  await expect.poll(() => find(field)).not.toBeNull()
  await enterText(field, 'New')
  // While the editor is open, it cannot be opened for another paragraph.
  openEditor('para_4')
  await nextTick()
  // The menu must not replace the open editor either. If one of the two attempts succeeded, the
  // text "New" or the paragraph `para_2` would be missing from the saved record.
  editors.handleMenuEvent({ type: 'addParaNote' })
  await nextTick()
  clickButton('Before paragraph')
  clickButton('Save')
  // `toMatchObject` also compares the length of an array, so exactly one action may have been
  // dispatched. Additional fields of the record are ignored.
  expect(savedChanges).toMatchObject([
    ['changeParaNote', { id: 'note', paragraphId: 'para_2', note: 'New', position: 'A' }],
  ])
})

test('a note can be edited with the keyboard, and Escape does not discard unsaved text', async () => {
  const { savedChanges } = await openEditors()
  const editButton = page.getByRole('button', { name: 'Edit' }).element()
  // The edit button is the first stop of the Tab key on this page, and Enter opens the editor as a
  // click would.
  await userEvent.keyboard('{Tab}{Enter}')
  const field = page.getByPlaceholder('Add Paragraph Note')
  await expect.poll(() => document.activeElement).toBe(field.element())
  const getDistanceFromButton = () =>
    find('.para-context-menu')!.getBoundingClientRect().top - editButton.getBoundingClientRect().bottom
  // The editor opens close to the button that was used, although a key press has no pointer
  // position. The distance may be negative, hence the absolute value.
  await expect.poll(() => Math.abs(getDistanceFromButton())).toBeLessThan(20)
  // After the last button, Tab returns to the text field.
  await userEvent.keyboard(' and{Tab}{Tab}{Tab}{Tab}{Tab}{Tab} new{Escape}{Tab}{Tab}{Tab}{Enter}')
  // Six Tabs pass five other stops and return to the text, where typing continues at the end: "Old
  // and" becomes "Old and new". Escape leaves the editor open, and three more Tabs reach the
  // button that saves.
  await expect.poll(() => savedChanges).toMatchObject([['changeParaNote', { note: 'Old and new' }]])
  // After the editor has closed, the focus has to return to the button that opened it, so that
  // keyboard users keep their place.
  expect(document.activeElement).toBe(editButton)
})

test('a changed position of a note counts as unsaved', async () => {
  await openEditors()
  await userEvent.click(page.getByText('Old'))
  const hasUnsavedChange = async (position: string) => {
    await userEvent.click(page.getByRole('button', { name: position }))
    return wouldReloadLoseText()
  }
  // The note was created without a position, and its view then uses the one after the paragraph.
  // Choosing "Before paragraph" is therefore a change, and choosing "After paragraph" restores the
  // initial state, which leaves nothing to lose.
  expect(await hasUnsavedChange('Before paragraph')).toBe(true)
  expect(await hasUnsavedChange('After paragraph')).toBe(false)
})

test('a double click on the button "Delete" only opens the confirmation', async () => {
  const { savedChanges } = await openEditors()
  await userEvent.dblClick(page.getByText('Old'))
  // The second click comes right after the first has asked for the confirmation. It must not be
  // taken as the answer to it.
  await userEvent.dblClick(page.getByRole('button', { name: 'Delete' }))
  await expect.element(page.getByText('Delete')).toBeVisible()
  expect(savedChanges).toEqual([])
})
