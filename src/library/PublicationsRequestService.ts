import { getLogger } from '@/core/logging/Logger'
import type { HttpResponse } from '@/data/fetchResponse'
import { RequestService } from '@/data/RequestService'
import { RestClient } from '@/data/RestClient'

const logger = getLogger('RequestService')

/** Returns whether the server has accepted the request. */
async function post(action: string, data?: object): Promise<boolean> {
  try {
    const { ok } = await RequestService.request('post', 'Publications', action, data)
    if (!ok) logger.error(`${action} was refused`)
    return ok
  } catch (error) {
    logger.error(`${action} failed with ${error}`)
    return false
  }
}

/** Requests to the server about books. Failures are logged, not thrown. */
export const PublicationsRequestService = {
  sendTypoReport: (report: object): Promise<boolean> => post('typoReport', report),

  /** Requests new suggested books. They arrive with the next load of the catalogue. */
  generateSuggestions: (): Promise<boolean> => post('generateSuggestions'),

  async fetchPublicationsCountByCategories(): Promise<HttpResponse<Record<string, number>> | undefined> {
    try {
      return await RestClient.restRequest('get', 'Publications', 'getPublicationsCountByCategories')
    } catch (error) {
      logger.error(`fetchPublicationsCountByCategories failed with ${error}`)
      return undefined
    }
  },
}
