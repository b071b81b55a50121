import { PublicationTypes } from '@/core/constants/publications/PublicationTypes'
import { RequestService } from '@/data/RequestService'
import { RestClient } from '@/data/RestClient'
import type { RemoteLoader } from '@/library/loading/RemoteLoader'
import type { RawPublication } from '@/library/records/PublicationFields'

async function fetchCompilations(isGuest: boolean): Promise<unknown> {
  // Only the server has the default compilations. Those of a user can also be on the device.
  if (isGuest)
    return (await RestClient.restRequest('get', 'Compilations', 'retrieveDefaultCompilations')).data
  return (await RequestService.request('get', 'Compilations', 'getAllCompilations')).data
}

/** Loads the user's compilations or, for guests, the default compilations. */
export const compilationsLoader: RemoteLoader = {
  name: 'CompilationRequest',
  isOptional: true,
  async load({ isGuestUser, isLoggingOut }) {
    const entries = await fetchCompilations(Boolean(isGuestUser || isLoggingOut))
    if (!Array.isArray(entries)) throw new Error('The response is not a list')
    const compilations = (entries as RawPublication[]).map((entry) => ({
      ...entry,
      id: entry._id ?? entry.id,
      type: PublicationTypes.COMPILATION,
    }))
    return { publicationsData: { common: compilations } }
  },
}
