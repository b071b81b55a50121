import type { HttpResponse } from '@/data/fetchResponse'
import { RestClient } from '@/data/RestClient'
import type { UserSegmentationData } from '@/session/UserState'

/** What new users have told of themselves. */
export const UserSegmentationDataService = {
  getUserSegmentationData: (): Promise<HttpResponse<UserSegmentationData>> =>
    RestClient.restRequest('get', 'UserSegmentationData', 'getUserSegmentationData'),
}
