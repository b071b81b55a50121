import type { Router } from 'vue-router'
import { CookieQueryParamsService, type LinkParameters } from '@/core/CookieQueryParamsService'
import { safeLink } from '@/core/SafeMarkup'
import type { RawOpenParameters } from '@/reader/publication/OpenParameterStore'

/** A link's parameters count once. */
function takeParameters(router: Router, names: string[]): Partial<LinkParameters> {
  const parameters = CookieQueryParamsService.getAllParams(router)
  if (names.some((name) => name in parameters)) CookieQueryParamsService.removeParams(router, names)
  return parameters
}

/** The place in the text that a link asks for; an empty record without one. */
export function takeLinkedPlace(router: Router): RawOpenParameters {
  const names = ['paraId', 'selectionString', 'openOffset']
  const { paraId, selectionString, openOffset } = takeParameters(router, names)
  return {
    ...(paraId && { paragraphId: paraId, isOpenFromLink: true }),
    ...(openOffset && { openOffset: Number.parseInt(openOffset, 10) || 0 }),
    ...(selectionString && { highlight: { selectionString } }),
  }
}

function decode(text: string): string {
  try {
    return decodeURIComponent(text)
  } catch {
    return ''
  }
}

/** The course from which the reader was opened, when its address is one of the web. */
export function takeCourse(router: Router): { url: string; name: string } | undefined {
  const { courseUrl = '', courseName = '' } = takeParameters(router, ['courseUrl', 'courseName'])
  const url = decode(courseUrl)
  const name = decode(courseName.replaceAll('+', '%20'))
  return /^https?:/i.test(url) && safeLink(url) && name ? { url, name } : undefined
}
