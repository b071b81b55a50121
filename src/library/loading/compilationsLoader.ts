import { PublicationTypes } from '@/core/constants/publications/PublicationTypes'
import { RequestService } from '@/data/RequestService'
import { RestClient } from '@/data/RestClient'
import type { RemoteLoader } from '@/library/loading/RemoteLoader'
import type { RawPublication } from '@/library/records/PublicationFields'

async function requestEntries(isGuest: boolean): Promise<unknown> {
  if (isGuest)
    return (await RestClient.restRequest('get', 'Compilations', 'retrieveDefaultCompilations')).data
  return (await RequestService.request('get', 'Compilations', 'getAllCompilations')).data
}

export const compilationsLoader: RemoteLoader = {
  name: 'CompilationRequest',
  isOptional: true,
  async load({ isGuestUser, isLoggingOut }) {
    const entries = await requestEntries(Boolean(isGuestUser || isLoggingOut))
    if (!Array.isArray(entries)) throw new Error('The answer is no list')
    const compilations = (entries as RawPublication[]).map((entry) => ({
      ...entry,
      id: entry._id ?? entry.id,
      type: PublicationTypes.COMPILATION,
    }))
    return { publicationsData: { common: compilations } }
  },
}
