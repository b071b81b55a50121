import { getLogger } from '@/core/logging/Logger'
import { requestOrThrow } from '@/data/requestOrThrow'
import type { ExploreData, ExploreDefinition, TranslatorLanguage } from '@/dictionary/lookup/ExploreData'

interface WikiItem {
  extract?: string
  wikiUrl?: string
}

type ExploreRequest = Pick<ExploreData, 'term' | 'sentence' | 'translatorLanguage' | 'sentenceLanguage'>

const logger = getLogger('WikiService')

/**
 * Returns the data of the response, or undefined if the request fails or is refused. `requestName` is only used in the
 * log.
 */
async function request<T>(
  method: 'get' | 'post',
  action: string,
  requestName: string,
  data?: object,
): Promise<T | undefined> {
  try {
    return (await requestOrThrow<T>(method, 'Dict', action, data)).data
  } catch (error) {
    logger.warn(`Error on process ${requestName} request: ${error}`)
    return undefined
  }
}

/** Requests definitions, Wikipedia articles and translations of words. No method rejects. */
export const WikiService = {
  getExploreDefinition: ({ term, sentence, translatorLanguage, sentenceLanguage }: ExploreRequest) =>
    request<ExploreDefinition>('post', 'explore-definition', 'get explore definition', {
      term,
      sentence,
      translatorLanguage,
      sentenceLanguage,
    }),

  getWikiExplanation: (term: string) =>
    request<WikiItem[]>('get', 'wikiExplanation', 'get wiki explanation', { term }),

  getTranslation: (term: string, targetLang: string, sourceLang: string) =>
    request<{ translations?: { translatedText?: string }[] }>('get', 'translate', 'get translation', {
      term,
      targetLang,
      sourceLang,
    }),

  /** Returns an empty list if the request fails. */
  async getTranslatorLanguages(): Promise<TranslatorLanguage[]> {
    const response = await request<{ languages?: TranslatorLanguage[] }>(
      'get',
      'getTranslatorLanguages',
      'translator languages',
    )
    return response?.languages ?? []
  },
}
