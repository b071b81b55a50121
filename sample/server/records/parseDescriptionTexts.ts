import { asRecord, asText } from '../rest/fields'
import type { Question, DescriptionTexts } from '../state/SampleState'

export const parseQuestions = (value: unknown): Question[] =>
  (Array.isArray(value) ? value : []).map((entry) => {
    const { question, answer } = asRecord(entry)
    return { question: asText(question), answer: asText(answer) }
  })

/** Returns the texts in `fields` and the questions. Other fields that were sent, such as the image, are left out. */
export const parseDescriptionTexts = (
  fields: readonly string[],
  sent: Record<string, unknown>,
): DescriptionTexts => ({
  ...Object.fromEntries(fields.map((field) => [field, asText(sent[field])])),
  FAQ: parseQuestions(sent.FAQ),
})
