import { ONLY_PARAMETERS } from '@/compilations/shortener/shortenWithTimeout'
import { createTypoReport } from '@/compilations/typo/createTypoReport'
import { getLogger } from '@/core/logging/Logger'
import type { AppStore } from '@/core/readerStore'
import { ShortenerService } from '@/data/ShortenerService'
import { PublicationsRequestService } from '@/library/PublicationsRequestService'
import { buildTextLink } from '@/reader/text/buildTextLink'
import type { InTextRangeLocator } from '@/reader/text/LocatorModel'

const logger = getLogger('TypoPopup')

async function tryToShorten(link: string): Promise<string> {
  try {
    return await ShortenerService.getShortUrl(link, ONLY_PARAMETERS)
  } catch (error) {
    logger.error(`Get error on create typo short link: ${link}, error: ${error}`)
    return link
  }
}

/**
 * Collects the data of the selected text immediately, because the text may no longer be rendered when the user sends
 * the report. Returns a function that sends the report with the user's description, and returns whether that has
 * succeeded.
 */
export function prepareTypoReport(
  { getters }: AppStore,
  range: InTextRangeLocator,
  bookId: string,
): (description: string) => Promise<boolean> {
  const bookMeta = getters['PublicationStore/getMeta'](bookId)
  // The id of a book in the system in which editors mark up its text. Compilations have none.
  const yrnId = bookMeta && 'yrnId' in bookMeta ? bookMeta.yrnId : undefined
  const reportParts = {
    userId: getters['UserStore/getUserId'],
    serviceInfo: getters['ContextStore/aboutContext'],
    bookId,
    yrnLink: getters['BookStore/getFullYrnUrl'](yrnId, range),
    selectedText: getters['BookStore/getTextWithContextByLocators'](range),
    range,
    paraNum: getters['BookStore/getParaMetaByLocator'](range).paraNum,
  }
  const link = buildTextLink({
    clientUrl: getters['ContextStore/getClientReaderUrl'],
    identifier: getters['LibraryStore/getPublicationSlugById'](bookId) || bookId,
    userId: getters['UserStore/getPublicUserId'],
    brand: getters['ContextStore/brand'],
    locator: range,
  })

  return async (description) => {
    if (!bookMeta) return false
    const paraLink = await tryToShorten(link)
    const report = createTypoReport({ ...reportParts, bookMeta, description, paraLink })
    return PublicationsRequestService.sendTypoReport(report)
  }
}
