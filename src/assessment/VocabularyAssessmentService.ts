import type { AssessmentResult, UnsavedResult, LatestResult } from '@/assessment/results/AssessmentResult'
import { isNetworkError } from '@/core/isNetworkError'
import type { QuestionRecord } from '@/assessment/levels/TestQuestionView'
import { getLogger } from '@/core/logging/Logger'
import { isRefusal } from '@/data/isRefusal'
import { RestClient } from '@/data/RestClient'

const logger = getLogger('VocabularyAssessmentService')

/** Nothing when the request failed or was refused, which is not the same as an empty answer. */
async function request<T>(
  method: 'get' | 'post',
  controller: string,
  action: string,
  data?: object,
): Promise<{ data: T | null } | undefined> {
  try {
    const response = await RestClient.restRequest<T | null>(method, controller, action, data)
    if (isRefusal(response.data)) throw new Error('The server has refused it')
    return { data: response.data || null }
  } catch (error) {
    const level = isNetworkError(error) ? 'warn' : 'error'
    logger[level](`${action} failed with error: ${error}`)
    return undefined
  }
}

async function askForList<T>(controller: string, action: string, data?: object): Promise<T[] | undefined> {
  const answer = await request<T[]>('get', controller, action, data)
  return answer && (Array.isArray(answer.data) ? answer.data : [])
}

/** The vocabulary test's way to the server. No request rejects. */
export const VocabularyAssessmentService = {
  getBncTestsByLevel: (level: number, amount: number): Promise<QuestionRecord[] | undefined> =>
    askForList('ManageTests', 'getBncTestsByLevel', { level, amount }),

  getAllUserResults: (): Promise<AssessmentResult[] | undefined> =>
    askForList('AssessmentResults', 'getAllUserResults'),

  async getLatestUserResult(): Promise<LatestResult | undefined> {
    const answer = await request<AssessmentResult>('get', 'AssessmentResults', 'getLatestUserResult')
    return answer && (answer.data ?? {})
  },

  /** Whether the server knows something of who takes the test. */
  fetchIsDemographicDataSaved: async (): Promise<boolean | undefined> =>
    (await request<boolean>('get', 'AssessmentResults', 'fetchIsDemographicDataSaved'))?.data ?? undefined,
  saveDemographicData: async (userData: object): Promise<boolean> =>
    (await request('post', 'AssessmentResults', 'saveDemographicData', userData)) !== undefined,
  getUserCountryCode: async (): Promise<string | undefined> =>
    (await request<string>('get', 'AssessmentResults', 'getUserCountryCode'))?.data ?? undefined,

  /** Whether the server has taken it. */
  saveAssessmentResult: async (result: UnsavedResult): Promise<boolean> =>
    (await request('post', 'AssessmentResults', 'saveAssessmentResult', result)) !== undefined,
}
