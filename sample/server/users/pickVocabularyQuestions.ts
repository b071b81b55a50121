import { omit, shuffle, sortBy } from 'es-toolkit'
import { LibraryTexts, type VocabularyQuestion } from '../files/LibraryTexts'
import type { Account } from '../state/SampleState'

type GivenQuestion = Omit<VocabularyQuestion, 'level'> & { id: string }

/** No word is asked twice. */
const wordOf = ({ question }: VocabularyQuestion): string => /<b>(.+)<\/b>/.exec(question)?.[1] ?? question

/**
 * So many questions of a level in random order: first those that the reader has not had yet, then those
 * that he had longest ago. Nothing when the level has fewer.
 */
export function pickVocabularyQuestions(
  reader: Account,
  level: number,
  amount: number,
): GivenQuestion[] | undefined {
  const given = reader.givenWords ?? []
  const questions = shuffle(LibraryTexts.vocabulary.filter((question) => question.level === level))
  if (!(amount > 0) || questions.length < amount) return undefined
  const drawn = sortBy(questions, [(question) => given.indexOf(wordOf(question))]).slice(0, amount)
  const words = drawn.map(wordOf)
  reader.givenWords = [...given.filter((word) => !words.includes(word)), ...words]
  return shuffle(drawn).map((question) => ({ id: wordOf(question), ...omit(question, ['level']) }))
}
