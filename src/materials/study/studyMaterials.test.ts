import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { MaterialPositions } from '@/core/constants/materials/MaterialPositions'
import { runStoreHooks } from '@/core/store'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'
import { agentService } from '@/data/agent/agentService'
import { createResponseForTest } from '@/data/createResponseForTest'
import type { StoredMaterial } from '@/data/documents/UserDocuments'
import { PopupNames } from '@/core/constants/navigation/PopupNames'
import { RestClient } from '@/data/RestClient'
import { listWaitingSetNames } from '@/data/waitingStates'
import { createTranslationRuntime } from '@/i18n/createTranslationRuntime'
import { LocalizationService } from '@/i18n/LocalizationService'
import { createMaterialsForTest, type TestMaterials } from '@/materials/createMaterialsForTest'
import { EssayTaskMaterial } from '@/materials/records/EssayTaskMaterial'
import { ParaNoteMaterial } from '@/materials/records/ParaNoteMaterial'
import { savedEssayTasks, savedTests } from '@/materials/study/savedStudyMaterials'
import { OnlineStatusMonitor } from '@/platform/OnlineStatusMonitor'

const { BEFORE_PARAGRAPH, AFTER_PARAGRAPH } = MaterialPositions

interface SentRequest {
  action: string
  data: { materials?: { comments: StoredMaterial[] } }
}

/** The study materials of the book on the server, and the requests that the server has received. */
let server: {
  isReachable: boolean
  comments: object[]
  essayTask: object[]
  test: object[]
  questions: object[]
  requests: SentRequest[]
  /** Responses wait for this promise. */
  delay?: Promise<unknown>
}
let book: TestMaterials

const createNote = (id: string, fields: object = {}) => ({
  id,
  paragraphId: 'para_1',
  note: id,
  createdAt: 1,
  ...fields,
})
const createExercise = (_id: string, testType: string) => ({
  _id,
  testType,
  publicationId: book.bookId,
  locator: 'para_1',
  name: _id,
  testQuestionsCount: 2,
})

/** Returns the ids of the tiles before or after a paragraph. */
const listTileIds = (side: 'before' | 'after', paraId = 'para_1') =>
  book.store.getters[`MaterialsStore/${side}ParaMaterialsByParaId`](paraId)?.map(({ id }) => id)
const getReqParams = () => book.store.getters['MaterialsStore/getReqParams']
const changeNote = (id: string, fields: object) =>
  book.store.dispatch('MaterialsStore/changeParaNote', {
    reqParams: getReqParams(),
    editedParaNote: new ParaNoteMaterial(createNote(id, fields)),
  })
/** Returns the notes of each request that has saved them. */
const listSavedNotes = () =>
  server.requests.flatMap(({ data }) => (data.materials ? [data.materials.comments] : []))

beforeEach(() => {
  server = { isReachable: true, comments: [], essayTask: [], test: [], questions: [], requests: [] }
  book = createMaterialsForTest()
  const respondOnDevice = book.respond
  book.respond = async (...request) => {
    if (request[1] !== 'ContentProvider') return respondOnDevice(...request)
    const response = (await respondOnDevice(...request)) as { data: { materials: object } }
    if (!server.isReachable) return response
    const { comments, essayTask, test, delay } = server
    await delay
    Object.assign(response.data.materials, structuredClone({ comments, essayTask, test }))
    return response
  }
  vi.spyOn(RestClient, 'restRequest').mockImplementation(async (_method, _controller, action, data) => {
    if (!server.isReachable) throw new Error('The server cannot be reached')
    server.requests.push({ action: String(action), data: data as SentRequest['data'] })
    await server.delay
    return createResponseForTest(action === 'getTest' ? { testQuestions: server.questions } : {})
  })
})

/** Makes all responses wait until the returned function is called. */
function delayResponses(): () => void {
  let finish = () => {}
  server.delay = new Promise<void>((resolve) => (finish = resolve))
  return finish
}

afterEach(() => book.store.dispatch('MaterialsStore/clearMaterials'))

test('materials are shown before or after their paragraph, in the order of their types', async () => {
  server.comments = [
    createNote('after'),
    createNote('before', { position: BEFORE_PARAGRAPH }),
    createNote('unknown position', { position: 'C' }),
    createNote('deleted', { isDeleted: true }),
  ]
  server.essayTask = [{ _id: 'essay', locator: { paragraphId: 'para_1' } }]
  server.test = [
    createExercise('quiz', 'Quiz'),
    createExercise('flashcards', 'Flashcard'),
    createExercise('unknown type', 'Vocabulary'),
  ]
  await book.load()
  await expect
    .poll(() => listTileIds('after'))
    .toEqual(['after', 'unknown position', 'essay', 'flashcards', 'quiz'])
  expect(listTileIds('before')).toEqual(['before'])
  expect([listTileIds('before', 'para_3'), listTileIds('after', 'para_4')]).toEqual([[], undefined])
})

test('notes are shown if the server sends null for the lists of exercises', async () => {
  server.comments = [createNote('one')]
  Object.assign(server, { essayTask: null, test: null })
  await book.load()
  await expect.poll(() => listTileIds('after')).toEqual(['one'])
})

test('a note can be changed, moved and deleted without changing the order of the others', async () => {
  server.comments = [createNote('one'), createNote('two'), createNote('three')]
  await book.load()
  await expect.poll(() => listTileIds('after')).toHaveLength(3)
  await changeNote('two', { note: 'new' })
  expect(listTileIds('after')).toEqual(['one', 'two', 'three'])
  await changeNote('two', { note: 'new', position: BEFORE_PARAGRAPH })
  expect([listTileIds('before'), listTileIds('after')]).toEqual([['two'], ['one', 'three']])
  await book.store.dispatch('MaterialsStore/deleteParaNote', {
    reqParams: getReqParams(),
    paraNoteToDelete: new ParaNoteMaterial(createNote('two', { position: AFTER_PARAGRAPH })),
  })
  expect(listTileIds('before')).toEqual([])
  await expect
    .poll(() => listSavedNotes().at(-1)?.[1])
    .toMatchObject({ id: 'two', isDeleted: true, createdAt: 1 })
})

test('a note that is moved keeps the text that another editor has written since it was loaded', async () => {
  const note = createNote('one', { modifiedAt: 1 })
  server.comments = [note]
  await book.load()
  await expect.poll(() => listTileIds('after')).toEqual(['one'])
  server.comments = [{ ...note, note: 'new', modifiedAt: 2 }]
  await changeNote('one', { position: BEFORE_PARAGRAPH })
  const merged = { note: 'new', position: BEFORE_PARAGRAPH }
  await expect.poll(listSavedNotes).toMatchObject([[merged]])
  expect(book.store.getters['MaterialsStore/beforeParaMaterialsByParaId']('para_1')).toMatchObject([merged])
})

test('changes made while a note is being saved are sent together in one request', async () => {
  server.comments = [createNote('one')]
  await book.load()
  await expect.poll(() => listTileIds('after')).toEqual(['one'])
  const finishResponses = delayResponses()
  await changeNote('one', { note: 'first' })
  await expect.poll(listSavedNotes).toHaveLength(1)
  for (const text of ['second', 'third', 'fourth']) await changeNote('one', { note: text })
  finishResponses()
  await expect.poll(() => listSavedNotes().map(([saved]) => saved?.note)).toEqual(['first', 'fourth'])
})

test('a note that was added while the server was unreachable is later merged with the stored notes', async () => {
  server.comments = [createNote('old')]
  server.isReachable = false
  await book.load()
  const paraNote = new ParaNoteMaterial(createNote('new', { modifiedAt: 2 }))
  await book.store.dispatch('MaterialsStore/addParaNote', { reqParams: getReqParams(), paraNote })
  expect(listTileIds('after')).toEqual(['new'])
  server.isReachable = true
  await book.store.dispatch('MaterialsStore/addParaNote', { reqParams: getReqParams(), paraNote })
  await expect.poll(() => listTileIds('after')?.sort()).toEqual(['new', 'old'])
  await expect
    .poll(() =>
      listSavedNotes()
        .at(-1)
        ?.map(({ id }) => id)
        .sort(),
    )
    .toEqual(['new', 'old'])
})

test('a note that is added while the messages of the tiles are loading stays visible', async () => {
  // Forgets the messages that another test has loaded.
  LocalizationService.setContext(createTranslationRuntime())
  const loading = PromiseUtils.createDeferred()
  const loadMessages = vi
    .spyOn(LocalizationService, 'loadAllEnglishMessages')
    .mockReturnValueOnce(loading.promise)
  server.comments = [createNote('old')]
  await book.load()
  await expect.poll(() => loadMessages).toHaveBeenCalled()
  const paraNote = new ParaNoteMaterial(createNote('new', { modifiedAt: 2 }))
  await book.store.dispatch('MaterialsStore/addParaNote', { reqParams: getReqParams(), paraNote })
  loading.resolve()
  await expect.poll(() => listTileIds('after')?.sort()).toEqual(['new', 'old'])
})

test('loading the materials again keeps a new test only while it is being edited', async () => {
  await book.load()
  const testId = await book.store.dispatch('MaterialsStore/addQuiz', {
    bookId: book.bookId,
    paraId: 'para_1',
  })
  const view = book.store.getters['MaterialsStore/getTestViewByTestId'](book.bookId, testId)!
  const reload = () => book.store.dispatch('MaterialsStore/loadStudyMaterials', { bookId: book.bookId })
  const name = PopupNames.TEST_EDITOR
  await book.store.dispatch('ManagePopupStore/openPopup', { name, popupContext: { id: testId } })
  await reload()
  expect(listTileIds('after')).toEqual([testId])
  await book.store.dispatch('ManagePopupStore/closePopup', { name })
  await reload()
  expect(listTileIds('after')).toEqual([])
  view.addQuestion({
    _id: 'question',
    question: 'Who?',
    answer: 'He',
    incorrectAnswers: ['She'],
    image: 'image.png',
  })
  await book.store.dispatch('MaterialsStore/saveTest', { test: view })
  expect(listTileIds('after')).toEqual([testId])
  expect(server.requests[0]?.data).toMatchObject({
    _id: testId,
    testQuestionsCount: 1,
    testQuestions: [{ _id: 'question', answer: 'He', incorrectAnswers: ['She', '', ''], image: 'image.png' }],
  })
})

test('exercises that are deleted while the materials are loading do not come back', async () => {
  // The clock of the device that has saved them is ahead.
  const modifiedAt = Date.now() + 60_000
  const { bookId } = book
  server.essayTask = [{ _id: 'essay', publicationId: bookId, locator: { paragraphId: 'para_1' }, modifiedAt }]
  server.test = [createExercise('flashcards', 'Flashcard'), createExercise('quiz', 'Quiz')].map((test) => ({
    ...test,
    modifiedAt,
  }))
  await book.load()
  await expect.poll(() => listTileIds('after')).toEqual(['essay', 'flashcards', 'quiz'])
  const finishResponses = delayResponses()
  const { dispatch } = book.store
  const loading = dispatch('MaterialsStore/loadStudyMaterials', { bookId })
  await dispatch('MaterialsStore/deleteEssayTask', { essay: { id: 'essay' } })
  await dispatch('MaterialsStore/deleteFlashcard', { flashcardToDelete: { id: 'flashcards' } })
  await dispatch('MaterialsStore/deleteQuiz', { quizToDelete: { id: 'quiz' } })
  finishResponses()
  await loading
  expect(listTileIds('after')).toEqual([])
})

test('exercises are merged with the changes of another device, which are then shown', async () => {
  const createQuestion = (_id: string) => ({
    _id,
    question: _id,
    answer: 'yes',
    incorrectAnswers: ['no', '', ''],
  })
  const task = {
    _id: 'task',
    publicationId: book.bookId,
    locator: { paragraphId: 'para_1' },
    topic: 'Old',
    comment: 'Old',
  }
  server.essayTask = [task]
  server.test = [createExercise('quiz', 'Quiz')]
  server.questions = [createQuestion('one'), createQuestion('two')]
  await book.load()
  await expect.poll(() => listTileIds('after')).toEqual(['task', 'quiz'])
  await book.store.dispatch('MaterialsStore/initTest', { testId: 'quiz', bookId: book.bookId })
  const quizView = book.store.getters['MaterialsStore/getTestViewByTestId'](book.bookId, 'quiz')!

  server.essayTask = [{ ...task, topic: 'Other' }]
  server.questions = [createQuestion('two'), createQuestion('other')]
  const essay = new EssayTaskMaterial({ ...task, comment: 'Mine' })
  await book.store.dispatch('MaterialsStore/changeEssayTask', { essay, before: task })
  quizView.addQuestion(createQuestion('mine'))
  await book.store.dispatch('MaterialsStore/saveTest', { test: quizView })
  const findRequestData = (name: string) => server.requests.find(({ action }) => action === name)?.data
  await expect
    .poll(() => findRequestData('persistEssayTask'))
    .toMatchObject({ topic: 'Other', comment: 'Mine' })
  expect(findRequestData('persistTest')).toMatchObject({
    testQuestions: [{ _id: 'two' }, { _id: 'mine' }, { _id: 'other' }],
  })
  await expect
    .poll(() => book.store.getters['MaterialsStore/getEssayTaskById'](book.bookId, 'task')?.topic)
    .toBe('Other')

  // The second save must not send the changes of the first one again.
  server.questions = [createQuestion('two'), { ...createQuestion('mine'), question: 'Changed elsewhere' }]
  quizView.changeName('New')
  await book.store.dispatch('MaterialsStore/saveTest', { test: quizView })
  expect(server.requests.findLast(({ action }) => action === 'persistTest')?.data).toMatchObject({
    name: 'New',
    testQuestions: [{ _id: 'two' }, { _id: 'mine', question: 'Changed elsewhere' }],
  })
})

test('unsaved materials are shown again after a reload without the server, but only to the same user', async () => {
  const userId = crypto.randomUUID()
  const getOwner = vi.spyOn(agentService, 'getOwner').mockReturnValue(userId)
  onTestFinished(() => getOwner.mockRestore())
  server.isReachable = false
  OnlineStatusMonitor.setOffline()
  const reload = () => book.store.dispatch('MaterialsStore/loadStudyMaterials', { bookId: book.bookId })
  await book.load()
  const paraNote = new ParaNoteMaterial(createNote('new', { modifiedAt: 2 }))
  await book.store.dispatch('MaterialsStore/addParaNote', { reqParams: getReqParams(), paraNote })
  const essay = new EssayTaskMaterial({
    _id: 'task',
    publicationId: book.bookId,
    locator: { paragraphId: 'para_1' },
  })
  await book.store.dispatch('MaterialsStore/addEssayTask', { essay })
  const quiz = createExercise('quiz', 'Quiz') as never
  savedTests.save({ id: 'quiz', createRawMaterial: () => quiz }).catch(() => undefined)
  await expect.poll(() => listWaitingSetNames(userId)).toHaveLength(3)

  book.store.commit('MaterialsStore/forgetAllMaterials')
  savedEssayTasks.forgetChanges()
  savedTests.forgetChanges()
  await reload()
  expect(listTileIds('after')).toEqual(['new', 'task', 'quiz'])
  getOwner.mockReturnValue('another user')
  await runStoreHooks(book.store, 'onSignOut')
  await book.load()
  await reload()
  expect(listTileIds('after')).toEqual([])
  OnlineStatusMonitor.setOnline()
})

test('an exercise is not sent if its user signs out while the stored version is loading', async () => {
  const getOwner = vi.spyOn(agentService, 'getOwner').mockReturnValue(crypto.randomUUID())
  onTestFinished(() => getOwner.mockRestore())
  const task = { _id: 'task', publicationId: book.bookId, locator: { paragraphId: 'para_1' }, topic: 'Old' }
  server.essayTask = [task]
  await book.load()
  await expect.poll(() => listTileIds('after')).toEqual(['task'])
  const { respond } = book
  book.respond = (...request) => {
    getOwner.mockReturnValue('another user')
    return respond(...request)
  }
  const change = new EssayTaskMaterial({ ...task, topic: 'New' })
  await expect(savedEssayTasks.save(change, task)).rejects.toThrow('signed out')
  expect(server.requests).toEqual([])
})

test('an exercise that is not saved yet does not appear in other books', async () => {
  await book.load()
  vi.mocked(RestClient.restRequest).mockRejectedValueOnce(new Error('The server is busy'))
  const locator = { paragraphId: 'para_1' }
  const essay = new EssayTaskMaterial({ _id: 'task', publicationId: book.bookId, locator })
  await book.store.dispatch('MaterialsStore/addEssayTask', { essay })
  await book.store.dispatch('MaterialsStore/loadStudyMaterials', { bookId: 'other' })
  expect(book.store.getters['MaterialsStore/getEssayTaskById']('other', 'task')).toBeNull()
})

test('materials that arrive after the book was closed are not shown', async () => {
  server.comments = [createNote('late')]
  const finishResponses = delayResponses()
  void book.load()
  await book.store.dispatch('MaterialsStore/clearMaterials')
  finishResponses()
  await book.store.dispatch('MaterialsStore/loadStudyMaterials', { bookId: book.bookId })
  expect(listTileIds('after')).toBeUndefined()
})

test('a test whose questions cannot be loaded is not opened', async () => {
  server.test = [createExercise('quiz', 'Quiz')]
  await book.load()
  await expect.poll(() => listTileIds('after')).toEqual(['quiz'])
  const openTest = () =>
    book.store.dispatch('MaterialsStore/initTest', { testId: 'quiz', bookId: book.bookId })
  await expect(openTest()).rejects.toThrow('could not be loaded')
})

test('a test opens with its questions even if the materials are loaded again before these arrive', async () => {
  server.test = [createExercise('quiz', 'Quiz')]
  server.questions = [{ _id: 'question', question: 'Who?', answer: 'He' }]
  await book.load()
  await expect.poll(() => listTileIds('after')).toEqual(['quiz'])
  const { bookId, store } = book
  const finishResponses = delayResponses()
  const opening = store.dispatch('MaterialsStore/initTest', { testId: 'quiz', bookId })
  await expect.poll(() => server.requests).toHaveLength(1)
  server.delay = undefined
  await store.dispatch('MaterialsStore/loadStudyMaterials', { bookId })
  finishResponses()
  await opening
  expect(store.getters['MaterialsStore/getTestViewByTestId'](bookId, 'quiz')?.testQuestions).toMatchObject([
    { id: 'question' },
  ])
})
