/*
 * Tests the test editor by mounting it with a store whose actions are mocks, and then using it as
 * a user would, through labels, buttons and input events. openEditor builds the quiz and returns
 * helpers that read the page and the emitted events. The tests check what reaches saveTest, when
 * the editor closes and whether text counts as unsaved. Because the editor updates asynchronously,
 * they poll for a visible result before the next step that depends on it. The last test calls
 * useQuestionFiles directly, without the editor.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { type ComponentInternalInstance, effectScope, nextTick } from 'vue'
import { hasUnsavedText } from '@/controls/popups/unsavedText'
import { createStoreForTest } from '@/core/createStoreForTest'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'
import { attachments } from '@/data/attachments'
import { mountForTest } from '@/layouts/mountForTest'
import { type TestEditorView, TestQuestion } from '@/materials/records/TestEditorView'
import { QuizMaterial } from '@/materials/records/TestMaterial'
import TestEditor from '@/materials/tests/TestEditor.vue'
import { useQuestionFiles, type QuestionFiles } from '@/materials/tests/useQuestionFiles'

/**
 * The word serves as id, answer and part of the text, so a test can recognize a question by it.
 * For "oak" the text is "What is oak?" and the id is "oak".
 */
const createQuestion = (word: string) => ({
  _id: word,
  question: `What is ${word}?`,
  answer: word,
  incorrectAnswers: { 0: 'x', 1: 'y', 2: 'z' },
  type: 'BasicFact',
})

/**
 * A `testQuestionsCount` above the number of words describes a quiz whose questions are not loaded
 * yet.
 */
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
    testQuestions: words.map(createQuestion),
    testQuestionsCount: testQuestionsCount ?? words.length,
  })
  // The unused parameters give the mock's calls a type with two arguments, so that tests can read
  // the second one. An action receives the store context first and its payload second.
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
  // Vue treats a prop whose name starts with "on" as an event listener, so this mock records what
  // the editor emits.
  const onTestEditorEvent = vi.fn()
  const testEditorParams = { testId: 'quiz', materialsId: 'book' }
  await mountForTest(TestEditor, { store, props: { testEditorParams, onTestEditorEvent } })
  const find = <T extends HTMLElement>(selector: string): T => {
    // Throws instead of returning null, so that a test fails with the selector that was not found.
    const element = document.querySelector<T>(`.test-editor ${selector}`)
    if (!element) throw new Error(`There is no ${selector}`)
    return element
  }
  const findField = (text: string): HTMLInputElement => {
    // The text must match the whole label. The label's `for` attribute then leads to the field,
    // and an unknown label ends in the error of `find`.
    const label = [...document.querySelectorAll('.test-editor label')].find((l) => l.textContent === text)
    return find(`#${label?.getAttribute('for')}`)
  }
  return {
    find,
    findField,
    saveTest,
    removeVocabularyQuestion,
    enterText(label: string, text: string): void {
      const field = findField(label)
      field.value = text
      // Setting `value` from a script fires no event, so without this the editor would not notice
      // the text.
      field.dispatchEvent(new Event('input'))
    },
    clickButton(text: string): void {
      const buttons = [...document.querySelectorAll<HTMLElement>('.test-editor button')]
      // A button that is not there is skipped silently. The expectation after the click has to
      // reveal it.
      buttons.find(({ textContent }) => textContent?.trim() === text)?.click()
    },
    getCounter: () => document.querySelector('.test-editor .question-paginator span')?.textContent,
    // Error elements can be on the page without text, so only those that show a message count.
    countErrors: () =>
      [...document.querySelectorAll('.test-editor .test-field-error')].filter((e) => e.textContent?.trim())
        .length,
    getEventTypes: () => onTestEditorEvent.mock.calls.map(([{ type }]) => type),
  }
}

test('a new quiz is saved only if all fields are filled in, and then the editor closes', async () => {
  const editor = await openEditor()
  // A quiz without questions opens with one blank question.
  await expect.poll(editor.getCounter).toBe('1 / 1')
  expect(editor.find('.popup-header-wrapper').textContent).toBe('Create Quiz')
  editor.enterText('Name', ' ')
  editor.clickButton('Save Quiz')
  // The name, the question and its four answers make six errors. A name of spaces counts as empty.
  await expect.poll(editor.countErrors).toBe(6)
  const answers = ['Correct Answer', 'Incorrect Answer 1', 'Incorrect Answer 2', 'Incorrect Answer 3']
  // The spaces around each text check trimming, since the saved question and answers are expected
  // without them.
  for (const label of ['Question', ...answers]) editor.enterText(label, ` ${label} `)
  await expect.poll(editor.countErrors).toBe(1)
  expect(editor.saveTest).not.toHaveBeenCalled()
  editor.enterText('Name', 'Oaks')
  editor.clickButton('Save Quiz')
  await expect.poll(editor.getEventTypes).toEqual(['close'])
  expect(editor.saveTest.mock.lastCall?.[1]).toMatchObject({
    test: { name: 'Oaks', testQuestions: [{ question: 'Question', answers }] },
  })
})

test('the editor closes if the questions of a quiz cannot be loaded', async () => {
  const initTest = () => Promise.reject(new Error('Refused'))
  // The quiz claims three questions but contains none, so the editor has to load them and meets
  // the rejection.
  const editor = await openEditor({ testQuestionsCount: 3, initTest })
  await expect.poll(editor.getEventTypes).toEqual(['testEditorError', 'close'])
  expect(editor.getCounter()).toBeUndefined()
})

test('changes that could not be saved stay in the editor and can be saved again', async () => {
  const editor = await openEditor({ words: ['oak'] })
  await expect.poll(editor.getCounter).toBe('1 / 1')
  expect(hasUnsavedText()).toBe(false)
  // Only the first save fails. The second click uses the mock's default, which succeeds.
  editor.saveTest.mockRejectedValueOnce(new Error('No network'))
  editor.enterText('Question', 'What is an ash?')
  editor.clickButton('Save Quiz')
  await expect.poll(editor.getEventTypes).toEqual(['testEditorError'])
  expect(editor.findField('Question').value).toBe('What is an ash?')
  expect(hasUnsavedText()).toBe(true)
  editor.clickButton('Save Quiz')
  await expect.poll(editor.getEventTypes).toEqual(['testEditorError', 'close'])
  expect(hasUnsavedText()).toBe(false)
})

test('text that the user enters while the quiz is being saved does not count as saved', async () => {
  const editor = await openEditor({ words: ['oak'] })
  await expect.poll(editor.getCounter).toBe('1 / 1')
  // Keeps the save pending until the test resolves it, so that text can be entered in between.
  const saving = PromiseUtils.createDeferred<undefined>()
  editor.saveTest.mockReturnValueOnce(saving.promise)
  // Adding a question also saves the quiz, which starts the pending save.
  editor.clickButton('Add New Question')
  await expect.poll(editor.getCounter).toBe('2 / 2')
  editor.enterText('Question', 'What is an ash?')
  saving.resolve(undefined)
  await saving.promise
  // Gives the editor time to react to the finished save. Checked earlier, the text would count as
  // unsaved in any case.
  await nextTick()
  expect(hasUnsavedText()).toBe(true)
})

test('the user can move between questions, add them at the end and delete them one by one', async () => {
  const editor = await openEditor({ words: ['oak', 'ash'] })
  await expect.poll(editor.getCounter).toBe('1 / 2')
  editor.clickButton('>')
  await expect.poll(editor.getCounter).toBe('2 / 2')
  // The last question is already shown, so this click must not lead past it.
  editor.clickButton('>')
  editor.clickButton('Add New Question')
  await expect.poll(editor.getCounter).toBe('3 / 3')
  editor.clickButton('<')
  // The new question is blank, so its text and four answers are all missing.
  await expect.poll(editor.countErrors).toBe(5)
  editor.clickButton('Delete Question')
  await expect.poll(editor.getCounter).toBe('2 / 2')
  editor.clickButton('Delete Question')
  await expect.poll(editor.getCounter).toBe('1 / 1')
  expect(editor.findField('Correct Answer').value).toBe('oak')
  expect(editor.saveTest).toHaveBeenCalledTimes(3)
  editor.clickButton('Delete Question')
  await expect.poll(editor.getEventTypes).toEqual(['close'])
  // Deleting the only question left closes the editor without another save, so the count is still
  // three.
  expect(editor.saveTest).toHaveBeenCalledTimes(3)
  expect(editor.removeVocabularyQuestion).toHaveBeenCalledWith(expect.anything(), 'oak')
})

/** The import button is always disabled, so this emits the event that it would emit. */
function openImport(editor: Awaited<ReturnType<typeof openEditor>>): void {
  // Vue's development build keeps the component instance of an element under this key, which gives
  // access to `emit`.
  const form = editor.find('.question-form') as HTMLElement & {
    __vueParentComponent: ComponentInternalInstance
  }
  form.__vueParentComponent.emit('questionEvent', { manageType: 'goToImport' })
}

// Whole numbers come first in ascending order, then the other terms in the order of the text. Five
// imported questions replace the blank one of an empty quiz, giving 5, but follow "oak" in the
// other case, giving 6.
test.each([
  [[], '5 / 5', ['2', '10', 'b', 'a', 'c']],
  [['oak'], '6 / 6', ['What is oak?', '2', '10', 'b', 'a', 'c']],
])(
  'imported questions are added at the end of a quiz with the questions %j',
  async (words, counter, questions) => {
    const editor = await openEditor({ words })
    await expect.poll(editor.getCounter).toBe('1 / 1')
    editor.enterText('Name', 'Trees')
    openImport(editor)
    const importText = async (text: string): Promise<void> => {
      await expect.poll(() => document.querySelector('.test-import-text')).not.toBeNull()
      const area = editor.find<HTMLTextAreaElement>('.test-import-text')
      area.value = text
      area.dispatchEvent(new Event('input'))
      editor.clickButton('Import')
    }
    // Four terms share three different definitions, too few for three wrong answers. The import
    // shows an error and stays open for the next text.
    await importText('a\t1\nb\t2\nc\t3\nd\t3')
    await expect.poll(editor.countErrors).toBe(1)
    await importText('b\tx\n10\ty\na\tz\n2\tw\nc\tv\n')
    await expect.poll(editor.getCounter).toBe(counter)
    expect(editor.saveTest).toHaveBeenCalledOnce()
    const { test } = editor.saveTest.mock.lastCall?.[1] as { test: TestEditorView }
    expect(test.name).toBe('Trees')
    expect(test.testQuestions.map(({ question }) => question)).toEqual(questions)
  },
)

// The limit of 5,000,000 bytes is itself accepted, and one byte more is refused. "image/jpg" is
// refused because only "image/jpeg" is on the list of types.
test.each([
  ['image', 'image/png', 5_000_000, true],
  ['image', 'image/png', 5_000_001, false],
  ['image', 'image/jpg', 10, false],
  ['image', 'image/svg+xml', 10, false],
  ['audio', 'audio/mpeg', 5_000_000, true],
  ['audio', 'audio/mp3', 10, true],
  ['audio', 'audio/ogg', 10, false],
])(
  'whether a question accepts an %s file of the type "%s" with %i bytes: %s',
  async (kind, type, size, isAccepted) => {
    const uploading = PromiseUtils.createDeferred<{ status: string; fileHash: string }>()
    const upload = vi.spyOn(attachments, 'upload').mockReturnValue(uploading.promise)
    // The spy changes an object that other tests share, so it is removed even if this test fails.
    onTestFinished(() => upload.mockRestore())
    const editor = await openEditor({ words: ['oak'] })
    await expect.poll(editor.getCounter).toBe('1 / 1')
    const input = editor.find<HTMLInputElement>(`input[accept="${kind}/*"]`)
    const transfer = new DataTransfer()
    // A FileList has no constructor, so a DataTransfer is used to create one for the input.
    transfer.items.add(new File([new Uint8Array(size)], 'file', { type }))
    input.files = transfer.files
    input.dispatchEvent(new Event('change'))
    await expect.poll(editor.countErrors).toBe(isAccepted ? 0 : 1)
    expect(upload).toHaveBeenCalledTimes(isAccepted ? 1 : 0)
    let savedFile: unknown
    // Reads the file at the moment of the save, because the question could still change
    // afterwards.
    editor.saveTest.mockImplementationOnce(async (_store, change) => {
      const [question] = (change as { test: TestEditorView }).test.testQuestions
      savedFile = question?.[kind as 'image' | 'audio']
      return undefined
    })
    // The save is requested while an accepted file is still uploading. The hash can only be in the
    // saved question if the editor waits for the upload.
    editor.clickButton('Save Quiz')
    uploading.resolve({ status: 'OK', fileHash: 'file' })
    await expect.poll(editor.getEventTypes).toEqual(['close'])
    expect(savedFile).toBe(isAccepted ? 'file' : undefined)
  },
)

/**
 * Each call creates a separate File. useQuestionFiles compares files by identity, so two equal
 * images still count as different choices.
 */
const createImage = (): File => new File([], 'a', { type: 'image/png' })

test.each<[string, string | null, (files: QuestionFiles, question: TestQuestion) => unknown]>([
  [
    'chooses another image',
    'second',
    (files, question) => files.attachFile(question, 'image', createImage()),
  ],
  ['removes the image', null, (files, question) => files.removeFile(question, 'image')],
])(
  'if the user %s during an upload, the uploaded image does not appear',
  async (_title, expectedImage, change) => {
    // The first upload stays pending until the test resolves it. Later uploads succeed at once
    // with the hash "second".
    const firstUpload = PromiseUtils.createDeferred<{ status: string; fileHash: string }>()
    const upload = vi
      .spyOn(attachments, 'upload')
      .mockReturnValueOnce(firstUpload.promise)
      .mockResolvedValue({ status: 'OK', fileHash: 'second' })
    // useQuestionFiles registers its cleanup with onScopeDispose, which needs an active scope.
    // Outside a component, this scope provides it, and stopping it runs the cleanup.
    const editor = effectScope()
    onTestFinished(() => {
      editor.stop()
      upload.mockRestore()
    })
    const files = editor.run(useQuestionFiles)!
    const question = new TestQuestion()
    const attaching = files.attachFile(question, 'image', createImage())
    // The user's change is complete before the first upload ends, so "first" arrives late and must
    // be ignored.
    await change(files, question)
    firstUpload.resolve({ status: 'OK', fileHash: 'first' })
    await attaching
    expect(question.image).toBe(expectedImage)
  },
)
