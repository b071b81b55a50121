import type { BookEntry } from '../../library/publishing/Publication'
import { escapeText } from '../../library/publishing/markedText'
import type { Question } from '../state/SampleState'

const minute = 60_000

const emphasise = (title: string): string => `<em>${escapeText(title)}</em>`

const listCategories = (works: BookEntry[]): string =>
  [...new Set(works.map(({ category }) => category.toLowerCase()))].join(', ')

/** Stands in for a machine that writes: sentences from what the catalogue tells of the works, line by line. */
export const textGenerator = {
  createSummary: (name: string, works: BookEntry[]): string =>
    `${escapeText(name)}. Books in this library: ${works.length}. Categories: ${escapeText(listCategories(works))}.`,

  createDescription: (name: string, works: BookEntry[]): string =>
    [
      textGenerator.createSummary(name, works),
      ...works.slice(0, 3).map((work) => `${emphasise(work.name)}. ${escapeText(work.shortDescription)}`),
    ].join('\n'),

  /** What can be asked about each work, with two answers to choose from. */
  createQuestions: (works: BookEntry[]): (Question & { otherAnswer: string })[] =>
    works.flatMap(({ name, shortDescription, readingTime, wordsCount, difficulty, category }) => [
      {
        question: `What is “${name}” about?`,
        answer: shortDescription,
        otherAnswer: `It belongs to ${category}. ${shortDescription}`,
      },
      {
        question: `How long does it take to read “${name}”?`,
        answer: `About ${Math.max(1, Math.round(readingTime / minute))} min.`,
        otherAnswer: `It has ${wordsCount} words of level ${difficulty}.`,
      },
    ]),
}

export const toQuestion = ({ question, answer }: Question): Question => ({ question, answer })

/** Another answer to the question at the index; without an index one more question. */
export function addOrRewriteQuestion(held: Question[], index: unknown, works: BookEntry[]): Question[] {
  const known = textGenerator.createQuestions(works)
  if (typeof index !== 'number') {
    const next = known.find(({ question }) => !held.some((entry) => entry.question === question))
    return [
      ...held,
      next ? toQuestion(next) : { question: 'What else is there to know?', answer: 'Read on.' },
    ]
  }
  return held.map((entry, at) => {
    if (at !== index) return entry
    const source = known.find(({ question }) => question === entry.question) ?? known[0]
    const answer = source?.answer === entry.answer ? source.otherAnswer : source?.answer
    return { ...entry, answer: answer ?? entry.answer }
  })
}
