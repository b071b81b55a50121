import { createRefusal, requireSession, type Controller } from '../rest/Controller'
import { parsers } from '../rest/parsers'
import { isRegisteredUser } from '../sessions/findAccount'
import type { AssessmentResult } from '../state/SampleState'

const { shortText, number, object } = parsers

const parseDemographicData = object({
  birthYear: number,
  language: shortText,
  gender: shortText,
  countryCode: shortText,
  country: object({ countryCode: shortText, flag: shortText, name: shortText, nativeName: shortText }),
})

const isInRange = (value: unknown, min: number, max: number): value is number =>
  typeof value === 'number' && value >= min && value <= max

/** Returns undefined if a value is missing or outside its range. `AssessmentResult` explains the ranges. */
function parseResult(data: Record<string, unknown>): Omit<AssessmentResult, 'passedAt'> | undefined {
  const { level, bookLevel, masteryLevel, completed, completedMandatoryQuestions } = data
  const hasValidNumbers =
    isInRange(level, 1, 14) &&
    Number.isInteger(level) &&
    isInRange(bookLevel, 1, 12.9) &&
    isInRange(masteryLevel, 0, 100_000) &&
    Number.isInteger(masteryLevel)
  if (
    !hasValidNumbers ||
    typeof completed !== 'boolean' ||
    typeof completedMandatoryQuestions !== 'boolean'
  ) {
    return undefined
  }
  return { level, bookLevel, masteryLevel, completed, completedMandatoryQuestions }
}

/** The results of the assessment, and the data that users enter for it. */
export const AssessmentResults: Controller = {
  path: 'rest/assessmentResults',
  actions: {
    'GET getAllUserResults': requireSession(({ user }) => user.assessmentResults ?? []),

    'GET getLatestUserResult': requireSession(({ user }) => user.assessmentResults?.at(-1) ?? {}),

    'POST saveAssessmentResult': requireSession(({ data, user }) => {
      if (!isRegisteredUser(user)) return createRefusal('Only signed-in users can do this.')
      const result = parseResult(data)
      if (!result) return createRefusal('This result is not valid.')
      const results = (user.assessmentResults ??= [])
      // The application identifies a result by this time, so it has to be different for each result.
      const passedAt = Math.max(Date.now(), (results.at(-1)?.passedAt ?? 0) + 1)
      results.push({ ...result, passedAt })
      return {}
    }),

    // This server does not locate users. The client then selects no country.
    'GET getUserCountryCode': requireSession(() => 'Unrecognized'),
    'GET fetchIsDemographicDataSaved': requireSession(({ user }) => user.demographicData !== undefined),
    'POST saveDemographicData': requireSession(({ data, user }) => {
      user.demographicData = parseDemographicData(data.userData)
      return user.demographicData
    }),
  },
}
