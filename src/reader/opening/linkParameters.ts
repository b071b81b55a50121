import { clamp } from 'es-toolkit'
import type { RouteLocationNormalized, Router } from 'vue-router'
import { CookieQueryParamsService, type LinkParameters } from '@/core/CookieQueryParamsService'
import { safeLink } from '@/core/SafeMarkup'
import { decodeUrlText } from '@/core/utilities/decodeUrlText'
import type { RawOpenParameters } from '@/reader/opening/RawOpenParameters'
import { deserialize, ParagraphLocator, RangeLocator } from '@/reader/text/LocatorModel'

/** Returns all link parameters, and removes `names` from the URL and the cookie, so that they apply only once. */
function consumeParameters(router: Router, names: string[]): Partial<LinkParameters> {
  const parameters = CookieQueryParamsService.getAllParams(router)
  if (names.some((name) => name in parameters)) CookieQueryParamsService.removeParams(router, names)
  return parameters
}

/** Parses a paragraph id or a locator. Returns an empty object if it is damaged. */
function parsePosition(text: string): Pick<RawOpenParameters, 'paragraphId' | 'requiredLocator'> {
  try {
    const hasOffset = text.includes('.')
    if (!hasOffset) return { paragraphId: new ParagraphLocator(text).prefixedParagraphId }
    const locator = deserialize(text)
    const start = locator instanceof RangeLocator ? locator.startLocator : locator
    if (!(start instanceof ParagraphLocator)) return {}
    return { paragraphId: start.prefixedParagraphId, requiredLocator: start.serialize() }
  } catch {
    return {}
  }
}

/** Limits the offset to the window's height. Otherwise the paragraph would not be visible. */
const parseOffset = (text: string): number =>
  clamp(Number.parseInt(text, 10) || 0, -window.innerHeight, window.innerHeight)

const positionParameters = ['paraId', 'selectionString', 'openOffset']

function toOpenParameters({
  paraId = '',
  selectionString,
  openOffset,
}: Partial<LinkParameters>): RawOpenParameters {
  const position = parsePosition(paraId)
  return {
    ...(position.paragraphId && { ...position, isOpenFromLink: true }),
    ...(openOffset && { openOffset: parseOffset(openOffset) }),
    ...(selectionString && { highlight: { selectionString } }),
  }
}

/** Returns the position and highlight in a link, or an empty object if it has none. */
export const readLinkedPosition = (to: RouteLocationNormalized): RawOpenParameters =>
  toOpenParameters(CookieQueryParamsService.getParamsOfRoute(to))

/** Like `readLinkedPosition`, but removes the parameters, so that they apply only once. */
export const consumeLinkedPosition = (router: Router): RawOpenParameters =>
  toOpenParameters(consumeParameters(router, positionParameters))

/**
 * Returns the course whose page has linked to the book, so that the user can go back. Accepts only http and https URLs.
 */
export function consumeCourseLink(router: Router): { url: string; name: string } | undefined {
  const { courseUrl = '', courseName = '' } = consumeParameters(router, ['courseUrl', 'courseName'])
  const url = decodeUrlText(courseUrl)
  // In the name, "+" is a space. In the URL, it can be a real plus sign.
  const name = decodeUrlText(courseName.replaceAll('+', '%20'))
  return /^https?:/i.test(url) && safeLink(url) && name ? { url, name } : undefined
}
