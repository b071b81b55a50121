import { RequestService } from '@/data/RequestService'
import type { SearchPassage, SearchQuery } from '@/search/SearchPassage'

const LONGEST_TEXT = 300

export interface BookSearchResult {
  query: SearchQuery
  passages: SearchPassage[]
  totalResults: number
}

/** Fails also when the server refuses, so that nobody takes that for an empty result. */
export async function fetchSearchResults<T>(
  request: { text: string; language: string } & Record<string, unknown>,
): Promise<T> {
  const text = request.text.slice(0, LONGEST_TEXT)
  const answer = await RequestService.request<T>('get', 'Publications', 'searchText', { ...request, text })
  if (!answer.ok || !answer.data) throw new Error('The search was not answered')
  return answer.data
}
