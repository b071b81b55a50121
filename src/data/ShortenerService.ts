import type { Context } from '@/core/configuration/Context'
import { AppConstants } from '@/core/constants/AppConstants'
import { getLogger } from '@/core/logging/Logger'
import { addTrailingSlash } from '@/core/utilities/addTrailingSlash'
import { fetchResponse } from '@/data/fetchResponse'
import { HttpFailure } from '@/data/HttpFailure'
import type { HttpRequest } from '@/data/HttpRequest'
import { OnlineStatusMonitor } from '@/platform/OnlineStatusMonitor'

type Settings = Pick<Context['parameters'], 'urlShortenerDomain' | 'branch' | 'target'>

const logger = getLogger('ShortenerService')
let settings: Partial<Settings> = {}

const getAddress = (path = ''): string =>
  new URL(path, new URL(settings.urlShortenerDomain ?? '', document.baseURI)).href

/** Not through the application's own client: a shortener that fails is no lost connection. */
async function ask(request: HttpRequest): Promise<string | undefined> {
  if (!OnlineStatusMonitor.checkIsOnline()) throw new HttpFailure('No link is shortened offline', request)
  const response = await fetchResponse<{ url?: string } | null>({
    ...request,
    timeout: AppConstants.MAX_TIMEOUT,
  })
  return response.data?.url
}

/** Makes long links short and short ones long again. */
export const ShortenerService = {
  init({ parameters }: { parameters: Partial<Settings> }): void {
    settings = parameters
  },

  /** Rejects when there is none to be had. */
  async getShortUrl(link: string, shortenQueryParamsOnly = false): Promise<string> {
    try {
      const { branch, target } = settings
      const url = addTrailingSlash(new URL(link).href)
      const data = { url, shortenQueryParamsOnly, branch, target }
      const shortLink = await ask({ method: 'POST', url: getAddress(), data })
      if (!shortLink) throw new Error('The answer holds no link')
      return shortLink
    } catch (error) {
      logger.error('The link was not shortened:', error)
      throw error
    }
  },

  /** Empty when nobody knows the short link. */
  async getFullLink(shortLink: string): Promise<string> {
    try {
      return (await ask({ url: getAddress('url/'), params: { url: shortLink } })) ?? ''
    } catch (error) {
      logger.error('The short link was not read:', error)
      throw error
    }
  },
}
