import { createRefusal, type RestRequest, type UserRequest } from '../rest/Controller'
import { asRecord, asText } from '../rest/fields'
import type { Services } from '../Services'
import type { WordQuestion } from '../state/SampleState'

/** Returns the texts of a list, or of an object whose keys are the indexes. */
const toTexts = (value: unknown): string[] => Object.values(value ?? {}).map(asText)

/**
 * Converts a question that an editor has sent. Either the correct answer is in its own field, or all answers are in
 * one list together with the index of the correct one.
 */
function toWordQuestion(source: Record<string, unknown>): WordQuestion {
  const { level, correctAnswerIndex } = source
  const otherAnswers = toTexts(source.answers)
  // Removes the correct answer from the list.
  const [correctAnswer = ''] = otherAnswers.splice(Number(correctAnswerIndex) || 0, 1)
  const hasAnswerField = typeof source.answer === 'string'
  return {
    _id: asText(source._id),
    word: asText(source.word),
    level: typeof level === 'number' ? level : null,
    question: asText(source.question),
    answer: hasAnswerField ? asText(source.answer) : correctAnswer,
    incorrectAnswers: hasAnswerField ? toTexts(source.incorrectAnswers) : otherAnswers,
  }
}

/** Adds or replaces questions about words. Returns them as they are stored. */
export function saveWordQuestions({ data, user }: UserRequest, { state }: Services): unknown {
  // The action `persistTest` is open to all users, because it also saves their own tests.
  if (!user.editorRole && !user.adminRole) return createRefusal('Only editors can do this.')
  const questions = Object.values(data.testQuestions ?? {}).map((question) =>
    toWordQuestion(asRecord(question)),
  )
  if (questions.some(({ _id }) => !_id)) return createRefusal('Each question needs an id.')
  const savedIds = new Set(questions.map(({ _id }) => _id))
  state.wordQuestions = [...state.wordQuestions.filter(({ _id }) => !savedIds.has(_id)), ...questions]
  return questions
}

export function deleteWordQuestion({ data }: RestRequest, { state }: Services): object {
  state.wordQuestions = state.wordQuestions.filter(({ _id }) => _id !== data._id)
  return {}
}
