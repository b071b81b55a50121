import type { BookEntry } from '../../library/publishing/Publication'
import { escapeText } from '../../library/publishing/markedText'
import type { Question } from '../state/SampleState'

const minuteMs = 60_000

const renderTitle = (title: string): string => `<em>${escapeText(title)}</em>`

const formatCategories = (books: BookEntry[]): string =>
  [...new Set(books.map(({ category }) => category.toLowerCase()))].join(', ')

/** Writes texts about books from the data in the catalogue. On a real server, an AI would write them. */
export const textGenerator = {
  createSummary: (name: string, books: BookEntry[]): string =>
    `${escapeText(name)}. Books in this library: ${books.length}. Categories: ${escapeText(formatCategories(books))}.`,

  createDescription: (name: string, books: BookEntry[]): string =>
    [
      textGenerator.createSummary(name, books),
      ...books.slice(0, 3).map((book) => `${renderTitle(book.name)}. ${escapeText(book.shortDescription)}`),
    ].join('\n'),

  /** Creates two questions about each book. Each has another answer, for editors who do not like the first one. */
  createQuestions: (books: BookEntry[]): (Question & { otherAnswer: string })[] =>
    books.flatMap(({ name, shortDescription, readingTime, wordsCount, difficulty, category }) => [
      {
        question: `What is “${name}” about?`,
        answer: shortDescription,
        otherAnswer: `It belongs to ${category}. ${shortDescription}`,
      },
      {
        question: `How long does it take to read “${name}”?`,
        answer: `About ${Math.max(1, Math.round(readingTime / minuteMs))} min.`,
        otherAnswer: `It has ${wordsCount} words of level ${difficulty}.`,
      },
    ]),
}

/** Removes `otherAnswer` from a generated question. */
export const toQuestion = ({ question, answer }: Question): Question => ({ question, answer })

/** Rewrites the answer of the question at `index`. Without an index, adds a new question. */
export function addOrRewriteQuestion(questions: Question[], index: unknown, books: BookEntry[]): Question[] {
  const generated = textGenerator.createQuestions(books)
  if (typeof index !== 'number') {
    const newQuestion = generated.find(
      ({ question }) => !questions.some((entry) => entry.question === question),
    )
    return [
      ...questions,
      newQuestion ? toQuestion(newQuestion) : { question: 'What else is there to know?', answer: 'Read on.' },
    ]
  }
  return questions.map((entry, position) => {
    if (position !== index) return entry
    // An editor's own question has no generated answer, so it gets the one that belongs to the first question.
    const source = generated.find(({ question }) => question === entry.question) ?? generated[0]
    const answer = source?.answer === entry.answer ? source.otherAnswer : source?.answer
    return { ...entry, answer: answer ?? entry.answer }
  })
}
