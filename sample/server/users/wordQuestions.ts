import { type RestRequest, type UserRequest, createRefusal } from '../rest/Controller'
import { asRecord, asText } from '../rest/fields'
import type { Services } from '../Services'
import type { WordQuestion } from '../state/SampleState'

const textsOf = (value: unknown): string[] => Object.values(value ?? {}).map(asText)

/** Editors may send a question as they edit it: with all answers in one list. */
function toWordQuestion(source: Record<string, unknown>): WordQuestion {
  const { level, correctAnswerIndex } = source
  const answers = textsOf(source.answers)
  const [answer = ''] = answers.splice(Number(correctAnswerIndex) || 0, 1)
  const isReady = typeof source.answer === 'string'
  return {
    _id: asText(source._id),
    word: asText(source.word),
    level: typeof level === 'number' ? level : null,
    question: asText(source.question),
    answer: isReady ? asText(source.answer) : answer,
    incorrectAnswers: isReady ? textsOf(source.incorrectAnswers) : answers,
  }
}

/** Gives the questions as they are stored now. */
export function saveWordQuestions({ data, user }: UserRequest, { state }: Services): unknown {
  if (!user.editorRole && !user.adminRole) return createRefusal('Only editors can do this.')
  const questions = Object.values(data.testQuestions ?? {}).map((question) =>
    toWordQuestion(asRecord(question)),
  )
  if (questions.some(({ _id }) => !_id)) return createRefusal('Each question needs an id.')
  const ids = new Set(questions.map(({ _id }) => _id))
  state.wordQuestions = [...state.wordQuestions.filter(({ _id }) => !ids.has(_id)), ...questions]
  return questions
}

export function deleteWordQuestion({ data }: RestRequest, { state }: Services): object {
  state.wordQuestions = state.wordQuestions.filter(({ _id }) => _id !== data._id)
  return {}
}
