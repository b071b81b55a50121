import { sample } from 'es-toolkit'
import { getLogger } from '@/core/logging/Logger'
import { createLookup } from '@/reader/publication/createLookup'

/** A question made from a term and its definition. */
export interface ImportedQuestion {
  question: string
  answer: string
  type: 'BasicFact'
  incorrectAnswers: Record<number, string>
}

const WRONG_ANSWERS = 3
const logger = getLogger('TestImportingQuizlet')

function readDefinitions(text: string): Record<string, string> {
  // Terms that are whole numbers come first, in rising order, as in every record.
  const definitions = createLookup<string>()
  for (const line of text.trim().split('\n')) {
    const [term, definition] = line.split('\t').map((field) => field.trim())
    if (term && definition) definitions[term] = definition
    else logger.warn('Incorrect quizlet text format')
  }
  return definitions
}

function drawWrongAnswers(definitions: string[], answer: string): string[] {
  const drawn = new Set<string>()
  while (drawn.size < WRONG_ANSWERS) {
    const definition = sample(definitions)
    if (definition !== answer) drawn.add(definition)
  }
  return [...drawn]
}

/**
 * Makes a question of each line with a term, a tab and its definition. The other definitions are the
 * wrong answers: where there are too few of them, no question is made.
 */
export function parseQuestions(text: string): ImportedQuestion[] {
  const definitions = readDefinitions(text)
  const answers = Object.values(definitions)
  if (new Set(answers).size <= WRONG_ANSWERS) return []
  return Object.entries(definitions).map(([question, answer]) => ({
    question,
    answer,
    type: 'BasicFact',
    incorrectAnswers: { ...drawWrongAnswers(answers, answer) },
  }))
}
