import { RequestService } from '@/data/RequestService'
import type { SearchPassage, SearchQuery } from '@/search/SearchPassage'

/** The search field allows less, but users can also search for a passage that they have selected in a book. */
const MAX_TEXT_LENGTH = 300

export interface BookSearchResult {
  query: SearchQuery
  passages: SearchPassage[]
  totalResults: number
}

/**
 * Throws an error if the request fails, or if the response does not contain the list `requiredList`. A server that does
 * not support the search can answer with an empty object, which must not look like an empty result.
 */
export async function fetchSearchResults<T>(
  request: { text: string; language: string } & Record<string, unknown>,
  requiredList: keyof T,
): Promise<T> {
  const text = request.text.slice(0, MAX_TEXT_LENGTH)
  const response = await RequestService.request<T>('get', 'Publications', 'searchText', { ...request, text })
  if (!response.ok || !Array.isArray(response.data?.[requiredList]))
    throw new Error('The search request has failed')
  return response.data
}
