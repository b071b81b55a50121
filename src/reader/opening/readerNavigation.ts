import { isPlainObject, omit } from 'es-toolkit'
import type { RouteLocationNormalized, Router } from 'vue-router'
import { RouteNames } from '@/core/constants/navigation/RouteNames'
import type { RawOpenParameters } from '@/reader/opening/RawOpenParameters'

/** The parameters with which a caller opens the reader. */
export interface ReaderRequest extends RawOpenParameters {
  /** True for a link from the website. The back button of the reader then does not return to the page with the link. */
  staticRedirectFromAbout?: boolean
}

/** The request for which `navigateToReader` is changing the route. The browser's history does not contain it yet. */
let pendingRequest: ReaderRequest | undefined

/**
 * Removes what must not apply again after a reload or with the browser's Back button: the edit mode and the highlight
 * of a search. The user could not remove that highlight, because the search bar would be missing.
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
  // The field is set to "" instead of being deleted, because the router would restore a missing field.
  if (history.state?.openParameters) history.replaceState({ ...history.state, openParameters: '' }, '')
}

/** Returns whether the running navigation follows a link from the website. */
export const isFollowingWebsiteLink = (): boolean => pendingRequest?.staticRedirectFromAbout === true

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
  // While the route changes, `history.state` still belongs to the previous page.
  return current === fullPath && openParameters ? parseRequest(openParameters) : {}
}

/** Returns the request with which a route was opened. A request from `navigateToReader` is returned only once. */
export function consumeOpenParameters(to: RouteLocationNormalized): ReaderRequest {
  const request = pendingRequest ?? readRequestFromHistory(to)
  pendingRequest = undefined
  const slug = [to.params.slug].flat()[0]
  return slug ? { ...request, slug } : request
}
