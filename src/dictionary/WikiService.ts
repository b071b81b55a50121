import { getLogger } from '@/core/logging/Logger'
import { isRefusal } from '@/data/isRefusal'
import { RestClient } from '@/data/RestClient'
import type { ExploreData, ExploreDefinition, TranslatorLanguage } from '@/dictionary/lookup/ExploreData'

interface WikiItem {
  extract?: string
  wikiUrl?: string
}

type ExploreRequest = Pick<ExploreData, 'term' | 'sentence' | 'translatorLanguage' | 'sentenceLanguage'>

const logger = getLogger('WikiService')

/** The body of an answer; nothing when the request failed or was refused. */
async function request<T>(
  method: 'get' | 'post',
  action: string,
  name: string,
  data?: object,
): Promise<T | undefined> {
  try {
    const response = await RestClient.restRequest<T>(method, 'Dict', action, data)
    if (isRefusal(response.data)) throw new Error('refused')
    return response.data
  } catch (error) {
    logger.warn(`Error on process ${name} request: ${error}`)
    return undefined
  }
}

/** Asks what words mean. No request rejects. */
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

  async getTranslatorLanguages(): Promise<TranslatorLanguage[]> {
    const answer = await request<{ languages?: TranslatorLanguage[] }>(
      'get',
      'getTranslatorLanguages',
      'translator languages',
    )
    return answer?.languages ?? []
  },
}
