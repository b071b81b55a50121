import { asRecord, asText } from '../rest/fields'
import type { Question, DescriptionTexts } from '../state/SampleState'

export const parseQuestions = (value: unknown): Question[] =>
  (Array.isArray(value) ? value : []).map((entry) => {
    const { question, answer } = asRecord(entry)
    return { question: asText(question), answer: asText(answer) }
  })

/** Of what a page sends the texts alone count: an old page would bring back a picture that is gone. */
export const updateTexts = (
  held: DescriptionTexts | undefined,
  fields: readonly string[],
  sent: Record<string, unknown>,
): DescriptionTexts => ({
  ...held,
  ...Object.fromEntries(fields.map((field) => [field, asText(sent[field])])),
  FAQ: parseQuestions(sent.FAQ),
})
