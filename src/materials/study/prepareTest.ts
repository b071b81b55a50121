/*
 * Turns a test from the editor into the record that is stored, with its questions converted to
 * their raw form.
 */
import { MaterialTypes } from '@/core/constants/materials/MaterialTypes'
import { createRawQuestion, type RawQuestion } from '@/materials/records/RawTest'
import type { TestEditorView, TestQuestion } from '@/materials/records/TestEditorView'
import { FlashcardMaterial, QuizMaterial } from '@/materials/records/TestMaterial'

/**
 * Splits the answers by index, not by text: with answers A, B, C and `correctAnswerIndex` 1,
 * `answer` is B and `incorrectAnswers` is A, C. A wrong answer with the same text as the correct
 * one is therefore kept.
 */
const toRawQuestion = (question: TestQuestion): RawQuestion =>
  createRawQuestion({
    _id: question.id,
    testId: question.id,
    question: question.question,
    answer: question.answers[question.correctAnswerIndex],
    incorrectAnswers: question.answers.filter((_, index) => index !== question.correctAnswerIndex),
    image: question.image ?? undefined,
    audio: question.audio ?? undefined,
  })

export const prepareTestQuestions = (questions: readonly TestQuestion[]): RawQuestion[] =>
  questions.map(toRawQuestion)

/** Creates the record with which an edited test is stored. */
export function prepareTest(
  test: TestEditorView,
  publicationId: string,
  modifiedAt: number,
): QuizMaterial | FlashcardMaterial {
  // Every type other than a quiz becomes a flashcard record.
  const TestClass = test.testType === MaterialTypes.QUIZ ? QuizMaterial : FlashcardMaterial
  return new TestClass({
    _id: test.id,
    publicationId,
    locator: test.locator,
    name: test.name,
    description: test.description,
    testQuestions: prepareTestQuestions(test.testQuestions),
    testQuestionsCount: test.testQuestions.length,
    createdAt: test.createdAt,
    modifiedAt,
  })
}
