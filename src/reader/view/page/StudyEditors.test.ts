import { expect, test } from 'vitest'
import { PopupNames } from '@/core/constants/navigation/PopupNames'
import { createStoreForTest } from '@/core/createStoreForTest'
import { mountForTest } from '@/layouts/mountForTest'
import { setReaderParts } from '@/reader/parts/ReaderParts'
import StudyEditors from '@/reader/view/page/StudyEditors.vue'

test.each([
  [PopupNames.ESSAY_TASK_POPUP, 'essayTaskPopupError'],
  [PopupNames.TEST_EDITOR, 'testEditorError'],
])('if the editor %s fails, it closes and reports %s', async (openPopup, errorType) => {
  const closedPopups: unknown[] = []
  const failures: string[] = []
  const FailingEditor = (): never => {
    throw new Error('This editor does not work')
  }
  setReaderParts({ EssayTaskPopup: FailingEditor, TestEditor: FailingEditor })
  const store = createStoreForTest({
    ManagePopupStore: {
      getters: {
        isPopupHidden: () => () => false,
        getPopupContext: () => (name) =>
          name === openPopup ? { id: 'test', data: { paragraphId: 'para_1' } } : null,
      },
      actions: { closePopup: async (_store, { name }) => void closedPopups.push(name) },
    },
    MaterialsStore: { getters: { getReqParams: () => ({}) as never } },
    OpenParameterStore: { getters: { getPublicationId: () => 'book' } },
  })
  const props = {
    displayRules: { paraNoteContextMenu: true, essayTaskPopup: true },
    onFailure: (type: string) => failures.push(type),
  }
  await mountForTest(StudyEditors, { store, props })
  expect([closedPopups, failures]).toEqual([[openPopup], [errorType]])
})
