import { expect, test } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { h, nextTick } from 'vue'
import { ManagePopupStore } from '@/controls/popups/ManagePopupStore'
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

const name = PopupNames.ESSAY_TASK_POPUP

/** The editors of an open book whose third paragraph is selected, and what they hand to the store. */
async function openEditors() {
  const sent: [action: string, record: object][] = []
  const keep =
    (action: string, field: string) =>
    async (_store: unknown, payload: object): Promise<void> => {
      sent.push([action, Reflect.get(payload, field) as object])
    }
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
        addEssayTask: keep('addEssayTask', 'essay'),
        changeEssayTask: keep('changeEssayTask', 'essay'),
        addParaNote: keep('addParaNote', 'paraNote'),
        changeParaNote: keep('changeParaNote', 'editedParaNote'),
      },
    },
    OpenParameterStore: { getters: { getPublicationId: () => 'book' } },
  })
  setReaderParts({ EssayTaskPopup, ParaNoteContextMenu })
  let editors!: ReturnType<typeof useStudyEditors>
  const note = new ParaNoteMaterial({ id: 'note', paragraphId: 'para_2', note: 'Old' })
  const materialView = createParagraphMaterial(note.type, note) as ParagraphNoteView
  const reader = {
    setup() {
      editors = useStudyEditors()
      const displayRules = { paraNoteContextMenu: true, essayTaskPopup: true }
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
  await mountForTest(reader, { store })
  return { store, sent, editors }
}

const find = <E extends HTMLElement>(selector: string) => document.querySelector<E>(selector)
const press = (text: string) =>
  [...document.querySelectorAll('button')]
    .find((button) => button.textContent.trim() === text || button.ariaLabel === text)
    ?.click()

async function type(selector: string, text: string): Promise<void> {
  const field = find<HTMLInputElement>(selector)!
  field.value = text
  field.dispatchEvent(new Event('input', { bubbles: true }))
  await nextTick()
}

test('an essay task needs a topic and a number of words; an edited one stays the same task', async () => {
  const { store, sent, editors } = await openEditors()
  const getMarks = () => document.querySelectorAll('.essay-task-context-menu .invalid').length
  const limit = '.essay-task-context-menu [inputmode=numeric]'
  editors.handleMenuEvent({ type: 'addEssayTask' })
  await expect.poll(() => find(limit)).not.toBeNull()
  await type(limit, '12a')
  press('Save')
  await expect.poll(getMarks).toBe(2)
  await type('.essay-task-context-menu input', ' Chairs ')
  expect([getMarks(), sent.length]).toEqual([0, 0])
  await type(limit, '1200')
  press('Save')
  await expect.poll(() => find(limit)).toBeNull()
  const [added] = sent
  expect(added).toMatchObject(['addEssayTask', { paragraphId: 'para_3', topic: 'Chairs', wordsLimit: 120 }])

  const task = new EssayTaskMaterial({ _id: 'task', createdAt: 7, topic: 'Old', wordsLimit: 9 })
  const data = createParagraphMaterial(task.type, task) as EssayTaskView
  await store.dispatch('ManagePopupStore/openPopup', { name, shown: false, popupContext: { data } })
  await expect.poll(() => find(limit)).not.toBeNull()
  press('Save')
  expect(sent[1]).toMatchObject(['changeEssayTask', { id: 'task', createdAt: 7, topic: 'Old' }])

  // The Back button of a phone.
  await store.dispatch('ManagePopupStore/openPopup', { name, shown: false, popupContext: { data } })
  await expect.poll(() => find(limit)).not.toBeNull()
  await store.dispatch('ManagePopupStore/closeLastPopup')
  await expect.poll(() => find(limit)).toBeNull()
})

test('the menu of a note lies inside the window, and an emptied note keeps its text', async () => {
  const { sent, editors } = await openEditors()
  const eventData = new MouseEvent('click', { clientX: innerWidth - 5, clientY: innerHeight - 5 })
  const edit = (paragraphId = 'para_2') => {
    const record = new ParaNoteMaterial({ id: 'note', paragraphId, note: 'Old' })
    const materialData = createParagraphMaterial(record.type, record)!
    editors.editParaNote({ materialType: record.type, materialData, eventData })
  }
  const field = '.para-context-menu textarea'
  edit()
  await expect.poll(() => find('.para-context-menu')?.getBoundingClientRect().right).toBeLessThan(innerWidth)
  expect(find('.para-context-menu')!.getBoundingClientRect().bottom).toBeLessThan(innerHeight)
  await type(field, ' ')
  press('Save')
  await expect.poll(() => find(field)).toBeNull()
  expect(sent).toEqual([])

  edit()
  await expect.poll(() => find(field)).not.toBeNull()
  await type(field, 'New')
  // While it is written, no other press takes it to another paragraph.
  edit('para_4')
  await nextTick()
  editors.handleMenuEvent({ type: 'addParaNote' })
  await nextTick()
  press('Before paragraph')
  press('Save')
  expect(sent).toMatchObject([
    ['changeParaNote', { id: 'note', paragraphId: 'para_2', note: 'New', position: 'A' }],
  ])
})

test('a note is edited by key, beside it, and what was typed stays until it is saved', async () => {
  const { sent } = await openEditors()
  const edit = page.getByRole('button', { name: 'Edit' }).element()
  await userEvent.keyboard('{Tab}{Enter}')
  const field = page.getByPlaceholder('Add Paragraph Note')
  await expect.poll(() => document.activeElement).toBe(field.element())
  const gap = () =>
    find('.para-context-menu')!.getBoundingClientRect().top - edit.getBoundingClientRect().bottom
  await expect.poll(() => Math.abs(gap())).toBeLessThan(20)
  // Round and back to the field, past its last button.
  await userEvent.keyboard(' and{Tab}{Tab}{Tab}{Tab}{Tab}{Tab} new{Escape}{Tab}{Tab}{Tab}{Enter}')
  await expect.poll(() => sent).toMatchObject([['changeParaNote', { note: 'Old and new' }]])
  expect(document.activeElement).toBe(edit)

  await userEvent.dblClick(page.getByText('Old'))
  await userEvent.dblClick(page.getByRole('button', { name: 'Delete' }))
  await expect.element(page.getByText('Delete')).toBeVisible()
  expect(sent).toHaveLength(1)
})
