import { RequestService } from '@/data/RequestService'
import type { SearchPassage, SearchQuery } from '@/search/SearchPassage'

/** The search field allows less, but users can also search for a passage that they have selected in a book. */
const MAX_TEXT_LENGTH = 300

export interface BookSearchResult {
  query: SearchQuery
  passages: SearchPassage[]
  totalResults: number
}

/** Throws an error if the request fails or the server refuses it. A refusal must not look like an empty result. */
export async function fetchSearchResults<T>(
  request: { text: string; language: string } & Record<string, unknown>,
): Promise<T> {
  const text = request.text.slice(0, MAX_TEXT_LENGTH)
  const response = await RequestService.request<T>('get', 'Publications', 'searchText', { ...request, text })
  if (!response.ok || !response.data) throw new Error('The search request has failed')
  return response.data
}
