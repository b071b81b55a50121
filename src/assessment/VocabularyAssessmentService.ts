import type { AssessmentResult, UnsavedResult, LatestResult } from '@/assessment/results/AssessmentResult'
import { isNetworkError } from '@/core/isNetworkError'
import type { QuestionRecord } from '@/assessment/levels/TestQuestionView'
import { getLogger } from '@/core/logging/Logger'
import { requestOrThrow } from '@/data/requestOrThrow'

const logger = getLogger('VocabularyAssessmentService')

/**
 * Sends a request. Returns undefined if it fails or is refused. `data` is null for a response without data, so that the
 * caller can tell it from a failure.
 */
async function request<T>(
  method: 'get' | 'post',
  controller: string,
  action: string,
  data?: object,
): Promise<{ data: T | null } | undefined> {
  try {
    const response = await requestOrThrow<T | null>(method, controller, action, data)
    return { data: response.data || null }
  } catch (error) {
    const level = isNetworkError(error) ? 'warn' : 'error'
    logger[level](`${action} failed with error: ${error}`)
    return undefined
  }
}

/** Requests a list. Returns undefined if the request fails, and [] for a response without data. */
async function fetchList<T>(controller: string, action: string, data?: object): Promise<T[] | undefined> {
  const response = await request<T[]>('get', controller, action, data)
  return response && (Array.isArray(response.data) ? response.data : [])
}

/** The requests of the assessment. They never reject, but return undefined or false if they fail. */
export const VocabularyAssessmentService = {
  getBncTestsByLevel: (level: number, amount: number): Promise<QuestionRecord[] | undefined> =>
    fetchList('ManageTests', 'getBncTestsByLevel', { level, amount }),

  getAllUserResults: (): Promise<AssessmentResult[] | undefined> =>
    fetchList('AssessmentResults', 'getAllUserResults'),

  async getLatestUserResult(): Promise<LatestResult | undefined> {
    const response = await request<AssessmentResult>('get', 'AssessmentResults', 'getLatestUserResult')
    return response && (response.data ?? {})
  },

  /** Returns true if the server has the user's age, country and other demographic data, otherwise undefined. */
  fetchIsDemographicDataSaved: async (): Promise<boolean | undefined> =>
    (await request<boolean>('get', 'AssessmentResults', 'fetchIsDemographicDataSaved'))?.data ?? undefined,
  saveDemographicData: async (userData: object): Promise<boolean> =>
    (await request('post', 'AssessmentResults', 'saveDemographicData', userData)) !== undefined,
  getUserCountryCode: async (): Promise<string | undefined> =>
    (await request<string>('get', 'AssessmentResults', 'getUserCountryCode'))?.data ?? undefined,

  /** Returns whether the server has saved the result. */
  saveAssessmentResult: async (result: UnsavedResult): Promise<boolean> =>
    (await request('post', 'AssessmentResults', 'saveAssessmentResult', result)) !== undefined,
}
