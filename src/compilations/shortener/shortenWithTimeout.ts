import { PromiseUtils } from '@/core/utilities/PromiseUtils'
import { ShortenerService } from '@/data/ShortenerService'

/** In ms. Browsers allow access to the clipboard only for a short time after a click. */
export const SHORTENING_TIMEOUT = 2000

/** For `shortenQueryParamsOnly`: the path of the link stays as it is, and only its parameters are shortened. */
export const ONLY_PARAMETERS = true

/** Returns the long link if it cannot be shortened. */
export const tryToShorten = (link: string, shortenQueryParamsOnly?: boolean): Promise<string> =>
  ShortenerService.getShortUrl(link, shortenQueryParamsOnly).catch(() => link)

/** Returns the long link if shortening fails or takes too long. */
export const shortenWithTimeout = (link: string, shortenQueryParamsOnly?: boolean): Promise<string> =>
  Promise.race([
    tryToShorten(link, shortenQueryParamsOnly),
    PromiseUtils.wait(SHORTENING_TIMEOUT).then(() => link),
  ])
