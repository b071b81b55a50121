import { isPlainObject, omit } from 'es-toolkit'
import { isRefusal } from '@/data/isRefusal'
import { RestClient } from '@/data/RestClient'
import type { RemoteCache } from '@/library/loading/RemoteCache'
import type { RemoteLoader, RemoteRequest } from '@/library/loading/RemoteLoader'
import type { CatalogueData } from '@/library/loading/SourceData'
import type { PublicationsData } from '@/library/records/PublicationFields'

/** Loads the books that the server suggests to the user. */
export class SuggestionsLoader implements RemoteLoader {
  readonly name = 'suggestedBooksRequest'
  readonly isOptional = true

  constructor(private readonly cache: RemoteCache) {}

  async load({ isSuggestionsEnabled, forceRemote }: RemoteRequest): Promise<Partial<CatalogueData>> {
    if (!isSuggestionsEnabled) return {}
    const cached = forceRemote ? undefined : await this.cache.read<PublicationsData>('suggestedBookJson')
    // The cache has added the property `id`. All other properties are languages.
    return { suggestedBooks: cached ? omit(cached, ['id']) : await this.fetchSuggestions() }
  }

  private async fetchSuggestions(): Promise<PublicationsData> {
    const { data } = await RestClient.restRequest<PublicationsData | null>(
      'get',
      'Publications',
      'getSuggestions',
    )
    if (!isPlainObject(data) || isRefusal(data)) throw new Error('The server has returned no suggestions')
    void this.cache.save({ suggestedBookJson: data })
    return data
  }
}
