import { expect, test, vi } from 'vitest'
import type { ComponentInternalInstance } from 'vue'
import { hasUnsavedText } from '@/controls/popups/unsavedText'
import { createStoreForTest } from '@/core/createStoreForTest'
import { attachments } from '@/data/attachments'
import { mountForTest } from '@/layouts/mountForTest'
import type { TestEditorView } from '@/materials/records/TestEditorView'
import { QuizMaterial } from '@/materials/records/TestMaterial'
import TestEditor from '@/materials/tests/TestEditor.vue'

const question = (word: string) => ({
  _id: word,
  question: `What is ${word}?`,
  answer: word,
  incorrectAnswers: { 0: 'x', 1: 'y', 2: 'z' },
  type: 'BasicFact',
})

interface StoredQuiz {
  words?: string[]
  testQuestionsCount?: number
  initTest?: () => Promise<void>
}

async function openEditor({ words = [], testQuestionsCount, initTest }: StoredQuiz = {}) {
  const quiz = new QuizMaterial({
    _id: 'quiz',
    name: 'Words',
    description: 'Of the book',
    testQuestions: words.map(question),
    testQuestionsCount: testQuestionsCount ?? words.length,
  })
  const saveTest = vi.fn(async (_store: unknown, _change: unknown) => undefined)
  const removeVocabularyQuestion = vi.fn(async () => undefined)
  const store = createStoreForTest({
    ManagePopupStore: { getters: { isPopupOpened: () => () => false } },
    MaterialsStore: {
      getters: { getTestViewByTestId: () => () => quiz.createTestEditorView() },
      actions: { initTest: initTest ?? (async () => undefined), saveTest, removeVocabularyQuestion },
    },
    MediaDetectorStore: {
      getters: { mediaSize: () => ({ narrow: false, normal: false, wide: true }) as never },
    },
  })
  const onTestEditorEvent = vi.fn()
  const testEditorParams = { testId: 'quiz', materialsId: 'book' }
  await mountForTest(TestEditor, { store, props: { testEditorParams, onTestEditorEvent } })
  const find = <T extends HTMLElement>(selector: string): T => {
    const element = document.querySelector<T>(`.test-editor ${selector}`)
    if (!element) throw new Error(`There is no ${selector}`)
    return element
  }
  const labelled = (text: string): HTMLInputElement => {
    const label = [...document.querySelectorAll('.test-editor label')].find((l) => l.textContent === text)
    return find(`#${label?.getAttribute('for')}`)
  }
  return {
    find,
    labelled,
    saveTest,
    removeVocabularyQuestion,
    type(label: string, text: string): void {
      const field = labelled(label)
      field.value = text
      field.dispatchEvent(new Event('input'))
    },
    press(text: string): void {
      const buttons = [...document.querySelectorAll<HTMLElement>('.test-editor button')]
      buttons.find(({ textContent }) => textContent?.trim() === text)?.click()
    },
    counter: () => document.querySelector('.test-editor .question-paginator span')?.textContent,
    errors: () =>
      [...document.querySelectorAll('.test-editor .test-field-error')].filter((e) => e.textContent?.trim())
        .length,
    events: () => onTestEditorEvent.mock.calls.map(([{ type }]) => type),
  }
}

test('a new quiz is stored once all of it is filled in, and then the editor closes', async () => {
  const editor = await openEditor()
  await expect.poll(editor.counter).toBe('1 / 1')
  expect(editor.find('.popup-header-wrapper').textContent).toBe('Create Quiz')
  editor.type('Name', ' ')
  editor.press('Save Quiz')
  await expect.poll(editor.errors).toBe(6)
  const answers = ['Correct Answer', 'Incorrect Answer 1', 'Incorrect Answer 2', 'Incorrect Answer 3']
  for (const label of ['Question', ...answers]) editor.type(label, ` ${label} `)
  await expect.poll(editor.errors).toBe(1)
  expect(editor.saveTest).not.toHaveBeenCalled()
  editor.type('Name', 'Oaks')
  editor.press('Save Quiz')
  await expect.poll(editor.events).toEqual(['close'])
  expect(editor.saveTest.mock.lastCall?.[1]).toMatchObject({
    test: { name: 'Oaks', testQuestions: [{ question: 'Question', answers }] },
  })
})

test('a quiz whose questions did not come is not opened', async () => {
  const initTest = () => Promise.reject(new Error('Refused'))
  const editor = await openEditor({ testQuestionsCount: 3, initTest })
  await expect.poll(editor.events).toEqual(['testEditorError', 'close'])
  expect(editor.counter()).toBeUndefined()
})

test('what could not be stored stays in the editor', async () => {
  const editor = await openEditor({ words: ['oak'] })
  await expect.poll(editor.counter).toBe('1 / 1')
  expect(hasUnsavedText()).toBe(false)
  editor.saveTest.mockRejectedValueOnce(new Error('No network'))
  editor.type('Question', 'What is an ash?')
  editor.press('Save Quiz')
  await expect.poll(editor.events).toEqual(['testEditorError'])
  expect(editor.labelled('Question').value).toBe('What is an ash?')
  expect(hasUnsavedText()).toBe(true)
  editor.press('Save Quiz')
  await expect.poll(editor.events).toEqual(['testEditorError', 'close'])
  expect(hasUnsavedText()).toBe(false)
})

test('questions are shown one by one, added behind the last one and deleted down to the last one', async () => {
  const editor = await openEditor({ words: ['oak', 'ash'] })
  await expect.poll(editor.counter).toBe('1 / 2')
  editor.press('>')
  await expect.poll(editor.counter).toBe('2 / 2')
  editor.press('>')
  editor.press('Add New Question')
  await expect.poll(editor.counter).toBe('3 / 3')
  editor.press('<')
  await expect.poll(editor.errors).toBe(5)
  editor.press('Delete Question')
  await expect.poll(editor.counter).toBe('2 / 2')
  editor.press('Delete Question')
  await expect.poll(editor.counter).toBe('1 / 1')
  expect(editor.labelled('Correct Answer').value).toBe('oak')
  expect(editor.saveTest).toHaveBeenCalledTimes(3)
  editor.press('Delete Question')
  await expect.poll(editor.events).toEqual(['close'])
  expect(editor.saveTest).toHaveBeenCalledTimes(3)
  expect(editor.removeVocabularyQuestion).toHaveBeenCalledWith(expect.anything(), 'oak')
})

/** Its button is not offered yet: the event is what opens the import. */
function openImport(editor: Awaited<ReturnType<typeof openEditor>>): void {
  const form = editor.find('.question-form') as HTMLElement & {
    __vueParentComponent: ComponentInternalInstance
  }
  form.__vueParentComponent.emit('questionEvent', { manageType: 'goToImport' })
}

test.each([
  [[], 'Only the terms', '5 / 5', ['2', '10', 'b', 'a', 'c']],
  [['oak'], 'Behind what is there', '6 / 6', ['What is oak?', '2', '10', 'b', 'a', 'c']],
])('imported questions join a quiz with %j', async (words, name, counter, questions) => {
  const editor = await openEditor({ words })
  await expect.poll(editor.counter).toBe('1 / 1')
  editor.type('Name', name)
  openImport(editor)
  const enter = async (text: string): Promise<void> => {
    await expect.poll(() => document.querySelector('.test-import-text')).not.toBeNull()
    const area = editor.find<HTMLTextAreaElement>('.test-import-text')
    area.value = text
    area.dispatchEvent(new Event('input'))
    editor.press('Import')
  }
  await enter('a\t1\nb\t2\nc\t3\nd\t3')
  await expect.poll(editor.errors).toBe(1)
  await enter('b\tx\n10\ty\na\tz\n2\tw\nc\tv\n')
  await expect.poll(editor.counter).toBe(counter)
  expect(editor.saveTest).toHaveBeenCalledOnce()
  const { test } = editor.saveTest.mock.lastCall?.[1] as { test: TestEditorView }
  expect(test.name).toBe(name)
  expect(test.testQuestions.map(({ question }) => question)).toEqual(questions)
})

test.each([
  ['image', 'image/png', 5_000_000, true],
  ['image', 'image/png', 5_000_001, false],
  ['image', 'image/jpg', 10, false],
  ['image', 'image/svg+xml', 10, false],
  ['audio', 'audio/mpeg', 5_000_000, true],
  ['audio', 'audio/mp3', 10, true],
  ['audio', 'audio/ogg', 10, false],
])('an %s file "%s" of %i bytes is sent: %s', async (kind, type, size, isSent) => {
  const upload = vi.spyOn(attachments, 'upload').mockResolvedValue({ status: 'OK', fileHash: 'file' })
  const editor = await openEditor({ words: ['oak'] })
  await expect.poll(editor.counter).toBe('1 / 1')
  const chooser = editor.find<HTMLInputElement>(`input[accept="${kind}/*"]`)
  const chosen = new DataTransfer()
  chosen.items.add(new File([new Uint8Array(size)], 'file', { type }))
  chooser.files = chosen.files
  chooser.dispatchEvent(new Event('change'))
  await expect.poll(editor.errors).toBe(isSent ? 0 : 1)
  expect(upload).toHaveBeenCalledTimes(isSent ? 1 : 0)
  editor.press('Save Quiz')
  await expect.poll(editor.events).toEqual(['close'])
  const [stored] = (editor.saveTest.mock.lastCall?.[1] as { test: TestEditorView }).test.testQuestions
  expect(stored).toHaveProperty(kind, isSent ? 'file' : undefined)
  upload.mockRestore()
})
