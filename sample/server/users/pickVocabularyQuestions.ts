import { omit, shuffle, sortBy } from 'es-toolkit'
import { LibraryTexts, type VocabularyQuestion } from '../files/LibraryTexts'
import type { Account } from '../state/SampleState'

type SentQuestion = Omit<VocabularyQuestion, 'level'> & { id: string }

/** Returns the word that a question is about. It is also the id of the question. */
const getWord = ({ question }: VocabularyQuestion): string => /<b>(.+)<\/b>/.exec(question)?.[1] ?? question

/**
 * Picks random questions of a level. Questions that the user has not had yet come first, then those that the user had
 * the longest time ago. Records the questions in the account. Returns undefined if the level has fewer than `amount`.
 */
export function pickVocabularyQuestions(
  account: Account,
  level: number,
  amount: number,
): SentQuestion[] | undefined {
  const previousWords = account.givenWords ?? []
  const questions = shuffle(LibraryTexts.vocabulary.filter((question) => question.level === level))
  if (!(amount > 0) || questions.length < amount) return undefined
  // New words have the index -1, so they come first.
  const picked = sortBy(questions, [(question) => previousWords.indexOf(getWord(question))]).slice(0, amount)
  const pickedWords = picked.map(getWord)
  account.givenWords = [...previousWords.filter((word) => !pickedWords.includes(word)), ...pickedWords]
  return shuffle(picked).map((question) => ({ id: getWord(question), ...omit(question, ['level']) }))
}
