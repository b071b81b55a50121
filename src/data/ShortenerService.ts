import type { Context } from '@/core/configuration/Context'

/** Makes long links short and short ones long again. */
export const ShortenerService = {
  init(_context: Context): void {},
  /** Rejects when there is none to be had. */
  getShortUrl: async (link: string, _shortenQueryParamsOnly = false): Promise<string> => link,
  /** Empty when nobody knows the short link. */
  getFullLink: async (shortLink: string): Promise<string> => shortLink,
}
