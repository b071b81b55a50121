import { PromiseUtils } from '@/core/utilities/PromiseUtils'
import { ShortenerService } from '@/data/ShortenerService'

/** In ms. Browsers refuse the clipboard when too much time has passed since the press. */
export const LONGEST_WAIT = 2000

/** The long link when there is no short one. */
export const shorten = (link: string, shortenQueryParamsOnly?: boolean): Promise<string> =>
  ShortenerService.getShortUrl(link, shortenQueryParamsOnly).catch(() => link)

/** Nobody waits long for a short link. */
export const shortenInTime = (link: string, shortenQueryParamsOnly?: boolean): Promise<string> =>
  Promise.race([shorten(link, shortenQueryParamsOnly), PromiseUtils.wait(LONGEST_WAIT).then(() => link)])
