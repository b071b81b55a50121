/*
 * Exchanges the user's answers with the server's `UserSegmentationData` controller. Loading passes
 * on the whole response unchecked, while saving returns nothing and rejects if the answers were
 * not accepted.
 */
import type { HttpResponse } from '@/data/fetchResponse'
import { isRefusal } from '@/data/isRefusal'
import { RestClient } from '@/data/RestClient'
import type { UserSegmentationData } from '@/session/UserState'

/** Loads and saves what users have said about themselves: role, age and language. */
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
    // A refusal arrives in the data of a response that did not throw, so without this check it
    // would look like a successful save.
    if (isRefusal(data)) throw new Error("The server has refused the user's role, age and language")
  },
}
