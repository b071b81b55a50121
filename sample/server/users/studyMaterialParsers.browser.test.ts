import { expect, test } from 'vitest'
import { EssayTaskMaterial } from '@/materials/records/EssayTaskMaterial'
import { ParaNoteMaterial } from '@/materials/records/ParaNoteMaterial'
import { createRawQuestion, createRawTest } from '@/materials/records/RawTest'
import { studyMaterialParsers } from './studyMaterialParsers'

const publicationId = 'the-night-baker'

const incorrectAnswers = { 0: 'She', 1: '', 2: '' }
const question = { testId: 'q', question: 'Who?', answer: 'He', incorrectAnswers, image: 'i', audio: 'a' }
const quiz = createRawTest({
  publicationId,
  locator: 'para_3',
  testType: 'Quiz',
  name: 'Ovens',
  testQuestionsCount: 1,
  testQuestions: [createRawQuestion(question)],
})
const essay = new EssayTaskMaterial({ publicationId, locator: { paragraphId: 'para_2' }, wordsLimit: 90 })
const note = new ParaNoteMaterial({ paragraphId: 'para_1', note: 'Look!' })

test.each([
  ['test', quiz],
  ['essayTask', essay.createRawMaterial()],
  ['comments', [note.createRawMaterial()]],
] as const)('of a %s the server keeps all that the application sends, and nothing else', (kind, record) => {
  const sent = JSON.parse(JSON.stringify(record)) as object
  const others = { adminRole: true, userId: 'somebody' }
  const given = Array.isArray(sent)
    ? [{ ...sent[0], ...others }, 'note', { note: 'no id' }]
    : { ...sent, ...others }
  expect(studyMaterialParsers[kind](given)).toEqual(sent)
})
