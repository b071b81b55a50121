import { recordOf, textOf } from '../rest/fields'
import type { Question, WrittenTexts } from '../state/SampleState'

export const readQuestions = (value: unknown): Question[] =>
  (Array.isArray(value) ? value : []).map((entry) => {
    const { question, answer } = recordOf(entry)
    return { question: textOf(question), answer: textOf(answer) }
  })

/** Of what a page sends the texts alone count: an old page would bring back a picture that is gone. */
export const keepTexts = (
  held: WrittenTexts | undefined,
  fields: readonly string[],
  sent: Record<string, unknown>,
): WrittenTexts => ({
  ...held,
  ...Object.fromEntries(fields.map((field) => [field, textOf(sent[field])])),
  FAQ: readQuestions(sent.FAQ),
})
