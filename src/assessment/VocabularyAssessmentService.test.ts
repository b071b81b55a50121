/*
 * Checks how `saveAssessmentResult` turns the end of a request into true or false, with
 * `RestClient.restRequest` replaced by a mock.
 */
import { expect, test, vi } from 'vitest'
import type { UnsavedResult } from '@/assessment/results/AssessmentResult'
import { VocabularyAssessmentService } from '@/assessment/VocabularyAssessmentService'
import { createResponseForTest } from '@/data/createResponseForTest'
import { RestClient } from '@/data/RestClient'

// A response without data still counts as saved: `request` wraps it as `{ data: null }`, and only
// undefined, which it returns after an error, gives false.
test.each([
  ['a response without data', async () => createResponseForTest(null), true],
  ['a refusal', async () => createResponseForTest({ message: 'Only signed-in users can do this.' }), false],
  ['a lost connection', async () => Promise.reject(new Error('offline')), false],
])('a result counts as saved only if the server has accepted it: %s', async (_title, respond, isSaved) => {
  vi.spyOn(RestClient, 'restRequest').mockImplementation(respond as typeof RestClient.restRequest)
  expect(await VocabularyAssessmentService.saveAssessmentResult({} as UnsavedResult)).toBe(isSaved)
})
