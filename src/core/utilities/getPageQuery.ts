import { parseUrlQuery } from '@/core/utilities/parseUrlQuery'

const getTextAfterQuestionMark = (text: string): string => text.replace(/^[^?]*\??/, '')

/** Returns an empty text on the sample server, where there is no page. */
const getPageUrl = (): string => (typeof location === 'undefined' ? '' : location.href)

/** Returns the parameters of a page URL, from before and after the "#". Those after it have priority. */
export function getPageQuery(url = getPageUrl()): Record<string, string> {
  const [beforeHash = '', ...hash] = url.split('#')
  return {
    ...parseUrlQuery(getTextAfterQuestionMark(beforeHash)),
    ...parseUrlQuery(getTextAfterQuestionMark(hash.join('#'))),
  }
}
