import { createTypoReport } from '@/compilations/typo/createTypoReport'
import { getLogger } from '@/core/logging/Logger'
import type { AppStore } from '@/core/readerStore'
import { ShortenerService } from '@/data/ShortenerService'
import { PublicationsRequestService } from '@/library/PublicationsRequestService'
import { buildTextLink } from '@/reader/text/buildTextLink'
import type { InTextRangeLocator } from '@/reader/text/LocatorModel'

const logger = getLogger('TypoPopup')

async function shorten(link: string): Promise<string> {
  try {
    return await ShortenerService.getShortUrl(link, true)
  } catch (error) {
    logger.error(`Get error on create typo short link: ${link}, error: ${error}`)
    return link
  }
}

/**
 * Reads at once what only the drawn text tells, since that may be gone when the report is sent.
 * Gives what sends it and tells whether the server has taken it.
 */
export function readReportedPassage(
  { getters }: AppStore,
  range: InTextRangeLocator,
  bookId: string,
): (description: string) => Promise<boolean> {
  const bookMeta = getters['PublicationStore/getMeta'](bookId)
  const yrnId = bookMeta && 'yrnId' in bookMeta ? bookMeta.yrnId : undefined
  const passage = {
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
    const paraLink = await shorten(link)
    const report = createTypoReport({ ...passage, bookMeta, description, paraLink })
    return PublicationsRequestService.sendTypoReport(report)
  }
}
