import { expect, test } from 'vitest'
import { EssayTaskMaterial } from '@/materials/records/EssayTaskMaterial'
import { ParaNoteMaterial } from '@/materials/records/ParaNoteMaterial'
import { createRawQuestion, createRawTest } from '@/materials/records/RawTest'
import { studyMaterialParsers } from './studyMaterialParsers'

const publicationId = 'the-night-baker'

const incorrectAnswers = { 0: 'She', 1: '', 2: '' }
const questionFields = {
  testId: 'q',
  question: 'Who?',
  answer: 'He',
  incorrectAnswers,
  image: 'i',
  audio: 'a',
}
const quiz = createRawTest({
  publicationId,
  locator: 'para_3',
  testType: 'Quiz',
  name: 'Ovens',
  testQuestionsCount: 1,
  testQuestions: [createRawQuestion(questionFields)],
})
const essay = new EssayTaskMaterial({ publicationId, locator: { paragraphId: 'para_2' }, wordsLimit: 90 })
const note = new ParaNoteMaterial({ paragraphId: 'para_1', note: 'Look!' })

test.each([
  ['test', quiz],
  ['essayTask', essay.createRawMaterial()],
  ['comments', [note.createRawMaterial()]],
] as const)('the parser "%s" keeps all fields that the application sends, and no others', (name, record) => {
  const sent = JSON.parse(JSON.stringify(record)) as object
  const unknownFields = { adminRole: true, userId: 'other' }
  const withUnknownData = Array.isArray(sent)
    ? [{ ...sent[0], ...unknownFields }, 'note', { note: 'no id' }]
    : { ...sent, ...unknownFields }
  expect(studyMaterialParsers[name](withUnknownData)).toEqual(sent)
})
