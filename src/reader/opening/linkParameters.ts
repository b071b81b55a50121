import { clamp } from 'es-toolkit'
import type { RouteLocationNormalized, Router } from 'vue-router'
import { CookieQueryParamsService, type LinkParameters } from '@/core/CookieQueryParamsService'
import { safeLink } from '@/core/SafeMarkup'
import { decodeUrlText } from '@/core/utilities/decodeUrlText'
import type { RawOpenParameters } from '@/reader/opening/OpenParameterStore'
import { deserialize, ParagraphLocator, RangeLocator } from '@/reader/text/LocatorModel'

/** A link's parameters count once. */
function takeParameters(router: Router, names: string[]): Partial<LinkParameters> {
  const parameters = CookieQueryParamsService.getAllParams(router)
  if (names.some((name) => name in parameters)) CookieQueryParamsService.removeParams(router, names)
  return parameters
}

/** A paragraph as the text names it, or where a locator begins; a damaged name leads nowhere. */
function readPlace(text: string): Pick<RawOpenParameters, 'paragraphId' | 'requiredLocator'> {
  try {
    if (!text.includes('.')) return { paragraphId: new ParagraphLocator(text).prefixedParagraphId }
    const locator = deserialize(text)
    const start = locator instanceof RangeLocator ? locator.startLocator : locator
    if (!(start instanceof ParagraphLocator)) return {}
    return { paragraphId: start.prefixedParagraphId, requiredLocator: start.serialize() }
  } catch {
    return {}
  }
}

/** Any further away, the paragraph would not be on the screen. */
const readOffset = (text: string): number =>
  clamp(Number.parseInt(text, 10) || 0, -window.innerHeight, window.innerHeight)

const placeNames = ['paraId', 'selectionString', 'openOffset']

function toPlace({ paraId = '', selectionString, openOffset }: Partial<LinkParameters>): RawOpenParameters {
  const place = readPlace(paraId)
  return {
    ...(place.paragraphId && { ...place, isOpenFromLink: true }),
    ...(openOffset && { openOffset: readOffset(openOffset) }),
    ...(selectionString && { highlight: { selectionString } }),
  }
}

/** The place in the text that a link asks for; an empty record without one. */
export const readLinkedPosition = (to: RouteLocationNormalized): RawOpenParameters =>
  toPlace(CookieQueryParamsService.getParamsOfRoute(to))

/** The same, which from now on asks for nothing. */
export const consumeLinkedPosition = (router: Router): RawOpenParameters =>
  toPlace(takeParameters(router, placeNames))

/** The course from which the reader was opened, when its address is one of the web. */
export function consumeCourseLink(router: Router): { url: string; name: string } | undefined {
  const { courseUrl = '', courseName = '' } = takeParameters(router, ['courseUrl', 'courseName'])
  const url = decodeUrlText(courseUrl)
  const name = decodeUrlText(courseName.replaceAll('+', '%20'))
  return /^https?:/i.test(url) && safeLink(url) && name ? { url, name } : undefined
}
