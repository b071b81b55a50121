import { isPlainObject, omit } from 'es-toolkit'
import type { RouteLocationNormalized, Router } from 'vue-router'
import { RouteNames } from '@/core/constants/navigation/RouteNames'
import type { RawOpenParameters } from '@/reader/opening/OpenParameterStore'

/** The parameters with which a caller opens the reader. */
export interface ReaderRequest extends RawOpenParameters {
  /** True for a link from the website. The page that it leaves is not recorded as the page to go back to. */
  staticRedirectFromAbout?: boolean
}

/** The request of the navigation that is running. */
let pendingRequest: ReaderRequest | undefined

/**
 * Removes what must not happen again after a reload or with the Back button: editing, and the highlight of a search. The
 * search bar, which removes that highlight, would be missing.
 */
function omitTemporaryParameters({ editMode: _editMode, ...request }: ReaderRequest): ReaderRequest {
  return request.searchNavigation ? omit(request, ['searchNavigation', 'highlight']) : request
}

/** Opens the reader. The URL contains only the slug. A reload and the Back button get the rest from the history. */
export async function navigateToReader(router: Router, request: ReaderRequest): Promise<void> {
  pendingRequest = request
  try {
    await router.push({
      name: RouteNames.PRESENT_PUBLICATION,
      params: { slug: request.slug || request.publicationId || '' },
      state: { openParameters: JSON.stringify(omitTemporaryParameters(request)) },
    })
  } finally {
    if (pendingRequest === request) pendingRequest = undefined
  }
}

/** Makes a reload open the last reading position, not the one at which the user has opened the book. */
export function clearOpenParametersInHistory(): void {
  // An empty text, because the router would restore a field that is missing.
  if (history.state?.openParameters) history.replaceState({ ...history.state, openParameters: '' }, '')
}

/** Returns whether the running navigation follows a link from the website. */
export const isLinkRedirect = (): boolean => pendingRequest?.staticRedirectFromAbout === true

/** Returns an empty request if the text is damaged, for example by an older version of the application. */
function parseRequest(text: string): ReaderRequest {
  try {
    const request: unknown = JSON.parse(text)
    return isPlainObject(request) ? request : {}
  } catch {
    return {}
  }
}

function readRequestFromHistory({ fullPath }: RouteLocationNormalized): ReaderRequest {
  const { current, openParameters } = (history.state ?? {}) as { current?: string; openParameters?: string }
  // While a page opens, `history.state` still belongs to the page before.
  return current === fullPath && openParameters ? parseRequest(openParameters) : {}
}

/** Returns the request for a route. The parameters of `navigateToReader` are returned only once. */
export function consumeOpenParameters(to: RouteLocationNormalized): ReaderRequest {
  const request = pendingRequest ?? readRequestFromHistory(to)
  pendingRequest = undefined
  const slug = [to.params.slug].flat()[0]
  return slug ? { ...request, slug } : request
}
