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

const getServiceUrl = (path = ''): string =>
  new URL(path, new URL(settings.urlShortenerDomain ?? '', document.baseURI)).href

/**
 * Returns the URL in the response, if there is one. Does not use `HttpClient`, because a failure of this service does
 * not mean that the connection is lost.
 */
async function requestUrl(request: HttpRequest): Promise<string | undefined> {
  if (!OnlineStatusMonitor.checkIsOnline())
    throw new HttpFailure('The link shortener cannot be used offline', request)
  const signal = AbortSignal.timeout(AppConstants.MAX_TIMEOUT)
  const response = await fetchResponse<{ url?: string } | null>(request, signal)
  return response.data?.url
}

/** Shortens links, and finds the original of a short link. */
export const ShortenerService = {
  init({ parameters }: { parameters: Partial<Settings> }): void {
    settings = parameters
  },

  /**
   * Rejects if the link could not be shortened. With `shortenQueryParamsOnly`, its path stays as it is, and only its
   * parameters are shortened.
   */
  async getShortUrl(link: string, shortenQueryParamsOnly = false): Promise<string> {
    try {
      const { branch, target } = settings
      const url = addTrailingSlash(new URL(link).href)
      const data = { url, shortenQueryParamsOnly, branch, target }
      const shortLink = await requestUrl({ method: 'POST', url: getServiceUrl(), data })
      if (!shortLink) throw new Error('The response contains no link')
      return shortLink
    } catch (error) {
      logger.error('Failed to shorten the link:', error)
      throw error
    }
  },

  /** Returns an empty string if the short link is unknown. */
  async getFullLink(shortLink: string): Promise<string> {
    try {
      return (await requestUrl({ url: getServiceUrl('url/'), params: { url: shortLink } })) ?? ''
    } catch (error) {
      logger.error('Failed to find the original of the short link:', error)
      throw error
    }
  },
}
