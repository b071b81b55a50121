/*
 * Checks which lines of an imported text become questions, and in which order.
 */
import { expect, test } from 'vitest'
import { parseQuestions } from '@/materials/tests/parseQuestions'

test('each line with a term and a definition becomes a question, with other definitions as wrong answers', () => {
  // The second line for "a" replaces "w" with "z" but keeps the term's place. The third field,
  // "extra", is ignored.
  const text = 'b\tx\n10\ty\na\tw\n\nno definition\n2\tw \n__proto__\tv\textra\na\tz\n'
  const questions = parseQuestions(text)
  expect(questions.map(({ question, answer }) => question + answer)).toEqual([
    '2w',
    '10y',
    'bx',
    'az',
    '__proto__v',
  ])
  for (const { answer, incorrectAnswers } of questions) {
    const answers = new Set([answer, ...Object.values(incorrectAnswers)])
    // One correct and three different wrong answers.
    expect(answers.size).toBe(4)
    expect([...answers].every((definition) => 'xyzwv'.includes(definition))).toBe(true)
  }
})

// The second text has spaces instead of tabs, and the last repeats one term.
test.each(['', 'a 1\nb 2\nc 3\nd 4', 'a\t1\nb\t2\nc\t3\nd\t3', 'a\t1\na\t2\na\t3\na\t4'])(
  'text without four terms and four different definitions creates no questions: %j',
  (text) => expect(parseQuestions(text)).toEqual([]),
)
