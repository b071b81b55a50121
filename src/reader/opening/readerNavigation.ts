import { isPlainObject, omit } from 'es-toolkit'
import type { RouteLocationNormalized, Router } from 'vue-router'
import { RouteNames } from '@/core/constants/navigation/RouteNames'
import type { RawOpenParameters } from '@/reader/opening/OpenParameterStore'

/** What a caller opens the reader with, and a mark that an incoming link leaves for the route before it. */
export interface ReaderRequest extends RawOpenParameters {
  staticRedirectFromAbout?: boolean
}

let handedOver: ReaderRequest | undefined

/** Who reloads the page or comes back does not begin to edit again, and has no bar that takes a search's marks away. */
function pickLasting({ editMode: _editMode, ...request }: ReaderRequest): ReaderRequest {
  return request.searchNavigation ? omit(request, ['searchNavigation', 'highlight']) : request
}

/** The address holds the slug alone; the rest is kept in the history, for reload and Back. */
export async function navigateToReader(router: Router, request: ReaderRequest): Promise<void> {
  handedOver = request
  try {
    await router.push({
      name: RouteNames.PRESENT_PUBLICATION,
      params: { slug: request.slug || request.publicationId || '' },
      state: { openParameters: JSON.stringify(pickLasting(request)) },
    })
  } finally {
    if (handedOver === request) handedOver = undefined
  }
}

/** Whoever has read on comes back there after a reload, and not to the place that he once opened. */
export function clearOpenParametersInHistory(): void {
  // The router would restore a field that is gone.
  if (history.state?.openParameters) history.replaceState({ ...history.state, openParameters: '' }, '')
}

/** Whether an incoming link opens the reader, and not the page before it. */
export const isLinkRedirect = (): boolean => handedOver?.staticRedirectFromAbout === true

/** The history outlives an update, and others may write into it: the book opens all the same. */
function parseRequest(text: string): ReaderRequest {
  try {
    const request: unknown = JSON.parse(text)
    return isPlainObject(request) ? request : {}
  } catch {
    return {}
  }
}

function readHistory({ fullPath }: RouteLocationNormalized): ReaderRequest {
  const { current, openParameters } = (history.state ?? {}) as { current?: string; openParameters?: string }
  // While a new page opens, the history still shows the page before it.
  return current === fullPath && openParameters ? parseRequest(openParameters) : {}
}

/** The route's parameters and what was handed over with them; the latter only once. */
export function consumeOpenParameters(to: RouteLocationNormalized): ReaderRequest {
  const request = handedOver ?? readHistory(to)
  handedOver = undefined
  const slug = [to.params.slug].flat()[0]
  return slug ? { ...request, slug } : request
}
