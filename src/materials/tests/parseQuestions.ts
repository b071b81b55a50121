import { sample } from 'es-toolkit'
import { getLogger } from '@/core/logging/Logger'
import { createLookup } from '@/reader/publication/createLookup'

/** A question whose text is a term, and whose correct answer is the definition of this term. */
export interface ImportedQuestion {
  question: string
  answer: string
  type: 'BasicFact'
  /** By the keys 0, 1 and 2, as in stored questions. */
  incorrectAnswers: Record<number, string>
}

const WRONG_ANSWERS = 3
const logger = getLogger('TestImportingQuizlet')

/**
 * Returns the definitions by term. Terms that are whole numbers come first, as in every JavaScript object, and so do
 * their questions.
 */
function parseDefinitions(text: string): Record<string, string> {
  const definitions = createLookup<string>()
  for (const line of text.trim().split('\n')) {
    const [term, definition] = line.split('\t').map((field) => field.trim())
    if (term && definition) definitions[term] = definition
    else logger.warn('Incorrect quizlet text format')
  }
  return definitions
}

function pickWrongAnswers(definitions: string[], answer: string): string[] {
  const wrongAnswers = new Set<string>()
  while (wrongAnswers.size < WRONG_ANSWERS) {
    const definition = sample(definitions)
    if (definition !== answer) wrongAnswers.add(definition)
  }
  return [...wrongAnswers]
}

/**
 * Creates a question from each line that contains a term, a tab and a definition. The wrong answers are definitions of
 * other terms. If there are too few different definitions for this, returns no questions.
 */
export function parseQuestions(text: string): ImportedQuestion[] {
  const definitions = parseDefinitions(text)
  const answers = Object.values(definitions)
  if (new Set(answers).size <= WRONG_ANSWERS) return []
  return Object.entries(definitions).map(([question, answer]) => ({
    question,
    answer,
    type: 'BasicFact',
    incorrectAnswers: { ...pickWrongAnswers(answers, answer) },
  }))
}
