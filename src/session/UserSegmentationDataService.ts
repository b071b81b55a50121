import type { HttpResponse } from '@/data/fetchResponse'
import { isRefusal } from '@/data/isRefusal'
import { RestClient } from '@/data/RestClient'
import type { UserSegmentationData } from '@/session/UserState'

/** What new users have told of themselves. */
export const UserSegmentationDataService = {
  getUserSegmentationData: (): Promise<HttpResponse<UserSegmentationData>> =>
    RestClient.restRequest('get', 'UserSegmentationData', 'getUserSegmentationData'),

  async persistUserSegmentationData(record: UserSegmentationData & { userId: string }): Promise<void> {
    const { data } = await RestClient.restRequest(
      'post',
      'UserSegmentationData',
      'saveUserSegmentationData',
      record,
    )
    if (isRefusal(data)) throw new Error('The server has refused it')
  },
}
