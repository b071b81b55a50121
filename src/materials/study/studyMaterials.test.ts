import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { MaterialPositions } from '@/core/constants/materials/MaterialPositions'
import { agentService } from '@/data/agent/agentService'
import { createResponseForTest } from '@/data/createResponseForTest'
import type { StoredMaterial } from '@/data/documents/UserDocuments'
import { RestClient } from '@/data/RestClient'
import { listWaitingSetNames } from '@/data/waitingStates'
import { createMaterialsForTest, type TestMaterials } from '@/materials/createMaterialsForTest'
import { EssayTaskMaterial } from '@/materials/records/EssayTaskMaterial'
import { ParaNoteMaterial } from '@/materials/records/ParaNoteMaterial'
import { savedEssayTasks } from '@/materials/study/savedStudyMaterials'
import { OnlineStatusMonitor } from '@/platform/OnlineStatusMonitor'

const { BEFORE_PARAGRAPH, AFTER_PARAGRAPH } = MaterialPositions

interface Sent {
  action: string
  data: { materials?: { comments: StoredMaterial[] } }
}

/** What the server keeps of the book, and what it was sent. */
let server: {
  isReachable: boolean
  comments: object[]
  essayTask: object[]
  test: object[]
  questions: object[]
  sent: Sent[]
  /** The next answer waits for these. */
  turn?: Promise<unknown>
}
let book: TestMaterials

const note = (id: string, fields: object = {}) => ({
  id,
  paragraphId: 'para_1',
  note: id,
  createdAt: 1,
  ...fields,
})
const exercise = (_id: string, testType: string) => ({
  _id,
  testType,
  publicationId: book.bookId,
  locator: 'para_1',
  name: _id,
  testQuestionsCount: 2,
})

const listTiles = (place: 'before' | 'after', paraId = 'para_1') =>
  book.store.getters[`MaterialsStore/${place}ParaMaterialsByParaId`](paraId)?.map(({ id }) => id)
const getRequest = () => book.store.getters['MaterialsStore/getReqParams']
const change = (id: string, fields: object) =>
  book.store.dispatch('MaterialsStore/changeParaNote', {
    reqParams: getRequest(),
    editedParaNote: new ParaNoteMaterial(note(id, fields)),
  })
const listSentNotes = () =>
  server.sent.flatMap(({ data }) => (data.materials ? [data.materials.comments] : []))

beforeEach(() => {
  server = { isReachable: true, comments: [], essayTask: [], test: [], questions: [], sent: [] }
  book = createMaterialsForTest()
  const device = book.respond
  book.respond = async (...request) => {
    if (request[1] !== 'ContentProvider') return device(...request)
    const answer = (await device(...request)) as { data: { materials: object } }
    if (!server.isReachable) return answer
    const { comments, essayTask, test, turn } = server
    await turn
    Object.assign(answer.data.materials, structuredClone({ comments, essayTask, test }))
    return answer
  }
  vi.spyOn(RestClient, 'restRequest').mockImplementation(async (_method, _controller, action, data) => {
    if (!server.isReachable) throw new Error('Nobody is there')
    server.sent.push({ action: String(action), data: data as Sent['data'] })
    await server.turn
    return createResponseForTest(action === 'getTest' ? { testQuestions: server.questions } : {})
  })
})
afterEach(() => book.store.dispatch('MaterialsStore/clearMaterials'))

test('stand before and after their paragraph, by kind', async () => {
  server.comments = [
    note('below'),
    note('above', { position: BEFORE_PARAGRAPH }),
    note('odd', { position: 'C' }),
    note('gone', { isDeleted: true }),
  ]
  server.essayTask = [{ _id: 'essay', locator: { paragraphId: 'para_1' } }]
  server.test = [exercise('quiz', 'Quiz'), exercise('deck', 'Flashcard'), exercise('words', 'Vocabulary')]
  await book.load()
  await expect.poll(() => listTiles('after')).toEqual(['below', 'odd', 'essay', 'deck', 'quiz'])
  expect(listTiles('before')).toEqual(['above'])
  expect([listTiles('before', 'para_3'), listTiles('after', 'para_4')]).toEqual([[], undefined])
})

test('a note moves and goes; the others keep their place, and deleted ones stay in the set', async () => {
  server.comments = [note('one'), note('two'), note('three')]
  await book.load()
  await expect.poll(() => listTiles('after')).toHaveLength(3)
  await change('two', { note: 'new' })
  expect(listTiles('after')).toEqual(['one', 'two', 'three'])
  await change('two', { note: 'new', position: BEFORE_PARAGRAPH })
  expect([listTiles('before'), listTiles('after')]).toEqual([['two'], ['one', 'three']])
  await book.store.dispatch('MaterialsStore/deleteParaNote', {
    reqParams: getRequest(),
    paraNoteToDelete: new ParaNoteMaterial(note('two', { position: AFTER_PARAGRAPH })),
  })
  expect(listTiles('before')).toEqual([])
  await expect
    .poll(() => listSentNotes().at(-1)?.[1])
    .toMatchObject({ id: 'two', isDeleted: true, createdAt: 1 })
})

test('changes made during a save go together, the newest text last', async () => {
  server.comments = [note('one')]
  await book.load()
  await expect.poll(() => listTiles('after')).toEqual(['one'])
  let end = () => {}
  server.turn = new Promise<void>((resolve) => (end = resolve))
  await change('one', { note: 'first' })
  await expect.poll(listSentNotes).toHaveLength(1)
  for (const text of ['second', 'third', 'fourth']) await change('one', { note: text })
  end()
  await expect.poll(() => listSentNotes().map(([sent]) => sent?.note)).toEqual(['first', 'fourth'])
})

test('a note that was written without the server is joined with the others, which appear', async () => {
  server.comments = [note('old')]
  server.isReachable = false
  await book.load()
  const paraNote = new ParaNoteMaterial(note('new', { modifiedAt: 2 }))
  await book.store.dispatch('MaterialsStore/addParaNote', { reqParams: getRequest(), paraNote })
  expect(listTiles('after')).toEqual(['new'])
  server.isReachable = true
  await book.store.dispatch('MaterialsStore/addParaNote', { reqParams: getRequest(), paraNote })
  await expect.poll(() => listTiles('after')?.sort()).toEqual(['new', 'old'])
  await expect
    .poll(() =>
      listSentNotes()
        .at(-1)
        ?.map(({ id }) => id)
        .sort(),
    )
    .toEqual(['new', 'old'])
})

test('a test survives a load that does not know of it yet', async () => {
  await book.load()
  const testId = await book.store.dispatch('MaterialsStore/addQuiz', {
    bookId: book.bookId,
    paraId: 'para_1',
  })
  const view = book.store.getters['MaterialsStore/getTestViewByTestId'](book.bookId, testId)!
  const loadAgain = () => book.store.dispatch('MaterialsStore/loadStudyMaterials', { bookId: book.bookId })
  book.popupContext = { id: testId }
  await loadAgain()
  expect(listTiles('after')).toEqual([testId])
  book.popupContext = null
  await loadAgain()
  expect(listTiles('after')).toEqual([])
  view.addQuestion({
    _id: 'own',
    question: 'Who?',
    answer: 'He',
    incorrectAnswers: ['She'],
    image: 'picture',
  })
  await book.store.dispatch('MaterialsStore/saveTest', { test: view })
  expect(listTiles('after')).toEqual([testId])
  expect(server.sent[0]?.data).toMatchObject({
    _id: testId,
    testQuestionsCount: 1,
    testQuestions: [{ _id: 'own', answer: 'He', incorrectAnswers: ['She', '', ''], image: 'picture' }],
  })

  // The server is asked before it knows of the deletion.
  server.test = [exercise(testId, 'Quiz')]
  let end = () => {}
  server.turn = new Promise<void>((resolve) => (end = resolve))
  const loading = loadAgain()
  await book.store.dispatch('MaterialsStore/deleteQuiz', { quizToDelete: { id: testId } })
  end()
  await loading
  expect(listTiles('after')).toEqual([])
})

test('what another device has stored meanwhile stays, and is shown here too', async () => {
  const question = (_id: string) => ({ _id, question: _id, answer: 'yes', incorrectAnswers: ['no', '', ''] })
  const task = {
    _id: 'task',
    publicationId: book.bookId,
    locator: { paragraphId: 'para_1' },
    topic: 'Old',
    comment: 'Old',
  }
  server.essayTask = [task]
  server.test = [exercise('quiz', 'Quiz')]
  server.questions = [question('one'), question('two')]
  await book.load()
  await expect.poll(() => listTiles('after')).toEqual(['task', 'quiz'])
  await book.store.dispatch('MaterialsStore/initTest', { testId: 'quiz', bookId: book.bookId })
  const test = book.store.getters['MaterialsStore/getTestViewByTestId'](book.bookId, 'quiz')!

  server.essayTask = [{ ...task, topic: 'Theirs' }]
  server.questions = [question('two'), question('theirs')]
  const essay = new EssayTaskMaterial({ ...task, comment: 'Mine' })
  await book.store.dispatch('MaterialsStore/changeEssayTask', { essay, before: task })
  test.addQuestion(question('mine'))
  await book.store.dispatch('MaterialsStore/saveTest', { test })
  const findSent = (name: string) => server.sent.find(({ action }) => action === name)?.data
  await expect.poll(() => findSent('persistEssayTask')).toMatchObject({ topic: 'Theirs', comment: 'Mine' })
  expect(findSent('persistTest')).toMatchObject({
    testQuestions: [{ _id: 'two' }, { _id: 'mine' }, { _id: 'theirs' }],
  })
  await expect
    .poll(() => book.store.getters['MaterialsStore/getEssayTaskById'](book.bookId, 'task')?.topic)
    .toBe('Theirs')
})

test('after a reload without the server everything stands there that waits for it', async () => {
  const reader = crypto.randomUUID()
  const owner = vi.spyOn(agentService, 'getOwner').mockReturnValue(reader)
  server.isReachable = false
  OnlineStatusMonitor.setOffline()
  const load = () => book.store.dispatch('MaterialsStore/loadStudyMaterials', { bookId: book.bookId })
  await book.load()
  const paraNote = new ParaNoteMaterial(note('new', { modifiedAt: 2 }))
  await book.store.dispatch('MaterialsStore/addParaNote', { reqParams: getRequest(), paraNote })
  const essay = new EssayTaskMaterial({
    _id: 'task',
    publicationId: book.bookId,
    locator: { paragraphId: 'para_1' },
  })
  await book.store.dispatch('MaterialsStore/addEssayTask', { essay })
  await expect.poll(() => listWaitingSetNames(reader)).toHaveLength(2)

  book.store.commit('MaterialsStore/forgetAllMaterials')
  savedEssayTasks.forgetAll()
  await load()
  expect(listTiles('after')).toEqual(['new', 'task'])
  owner.mockReturnValue('somebody else')
  book.store.commit('MaterialsStore/forgetAllMaterials')
  savedEssayTasks.forgetAll()
  await load()
  expect(listTiles('after')).toEqual([])
  OnlineStatusMonitor.setOnline()
  owner.mockRestore()
})

test('what comes after the reader has left fills nothing', async () => {
  server.comments = [note('late')]
  let end = () => {}
  server.turn = new Promise<void>((resolve) => (end = resolve))
  void book.load()
  await book.store.dispatch('MaterialsStore/clearMaterials')
  end()
  await book.store.dispatch('MaterialsStore/loadStudyMaterials', { bookId: book.bookId })
  expect(listTiles('after')).toBeUndefined()
})

test('a test whose questions do not come is not ready', async () => {
  server.test = [exercise('quiz', 'Quiz')]
  await book.load()
  await expect.poll(() => listTiles('after')).toEqual(['quiz'])
  const open = () => book.store.dispatch('MaterialsStore/initTest', { testId: 'quiz', bookId: book.bookId })
  await expect(open()).rejects.toThrow('did not come')
})
