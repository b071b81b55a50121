import { asRecord, asText } from '../rest/fields'
import type { Question, DescriptionTexts } from '../state/SampleState'

export const parseQuestions = (value: unknown): Question[] =>
  (Array.isArray(value) ? value : []).map((entry) => {
    const { question, answer } = asRecord(entry)
    return { question: asText(question), answer: asText(answer) }
  })

/**
 * Returns the stored texts, with `fields` and the questions replaced by those from the request. Other fields that were
 * sent, such as the image, are ignored. Otherwise, a page that was opened earlier could restore a deleted image.
 */
export const getUpdatedTexts = (
  stored: DescriptionTexts | undefined,
  fields: readonly string[],
  sent: Record<string, unknown>,
): DescriptionTexts => ({
  ...stored,
  ...Object.fromEntries(fields.map((field) => [field, asText(sent[field])])),
  FAQ: parseQuestions(sent.FAQ),
})
