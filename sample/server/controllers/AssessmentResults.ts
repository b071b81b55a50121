import { createRefusal, requireSession, type Controller } from '../rest/Controller'
import { parsers } from '../rest/parsers'
import type { AssessmentResult } from '../state/SampleState'

type SentResult = Omit<AssessmentResult, 'passedAt'>

const { shortText, number, object } = parsers

const readDemographicData = object({
  birthYear: number,
  language: shortText,
  gender: shortText,
  countryCode: shortText,
  country: object({ countryCode: shortText, flag: shortText, name: shortText, nativeName: shortText }),
})

const isWithin = (value: unknown, from: number, to: number): value is number =>
  typeof value === 'number' && value >= from && value <= to

function readResult(data: Record<string, unknown>): SentResult | undefined {
  const { level, bookLevel, masteryLevel, completed, completedMandatoryQuestions } = data
  const hasNumbers =
    isWithin(level, 1, 14) &&
    Number.isInteger(level) &&
    isWithin(bookLevel, 1, 12.9) &&
    isWithin(masteryLevel, 0, 100_000) &&
    Number.isInteger(masteryLevel)
  if (!hasNumbers || typeof completed !== 'boolean' || typeof completedMandatoryQuestions !== 'boolean') {
    return undefined
  }
  return { level, bookLevel, masteryLevel, completed, completedMandatoryQuestions }
}

/** What the vocabulary test has found out about each reader. */
export const AssessmentResults: Controller = {
  path: 'rest/assessmentResults',
  actions: {
    'GET getAllUserResults': requireSession(({ user }) => user.assessmentResults ?? []),

    'GET getLatestUserResult': requireSession(({ user }) => user.assessmentResults?.at(-1) ?? {}),

    'POST saveAssessmentResult': requireSession(({ data, user }) => {
      const result = readResult(data)
      if (!result || user.active !== 'Approved') return createRefusal('This result could not be saved.')
      const results = (user.assessmentResults ??= [])
      // The time names a result in the history, so no two may share one.
      const passedAt = Math.max(Date.now(), (results.at(-1)?.passedAt ?? 0) + 1)
      results.push({ ...result, passedAt })
      return {}
    }),

    'GET getUserCountryCode': requireSession(() => 'Unrecognized'),
    'GET fetchIsDemographicDataSaved': requireSession(({ user }) => user.demographicData !== undefined),
    'POST saveDemographicData': requireSession(
      ({ data, user }) => (user.demographicData = readDemographicData(data.userData)),
    ),
  },
}
