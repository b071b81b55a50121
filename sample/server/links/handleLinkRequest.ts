import { randomInt } from 'node:crypto'
import type { HttpExchange } from '../http/HttpExchange'
import { parseAbsoluteUrl } from '../http/parseAbsoluteUrl'
import { parsePathSegments } from '../http/parsePathSegments'
import { readBody } from '../http/readBody'
import { sendHtml, sendJson, sendResponse } from '../http/sendResponse'
import { HttpError } from '../http/HttpError'
import { renderLinkPage, unknownLinkPage } from '../pages/textPages'
import { asText, parseBodyFields } from '../rest/fields'
import type { Services } from '../Services'
import { removeGuestId } from './removeGuestId'

const MAX_BODY_BYTES = 16 * 1024
const CODE_LENGTH = 10
const CODE_CHARACTERS = '0123456789abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ'

const isWebUrl = (url: string): boolean => /^https?:$/.test(parseAbsoluteUrl(url)?.protocol ?? '')

const buildShortUrl = ({ request }: HttpExchange, code: string): string =>
  `http://${request.headers.host}/server/link/${code}/`

/** The code is random, so that the links of other users cannot be guessed. */
const createLinkCode = (): string =>
  Array.from({ length: CODE_LENGTH }, () => CODE_CHARACTERS[randomInt(CODE_CHARACTERS.length)]).join('')

/** Sends the short URL for a URL. The same URL always has the same short URL. */
async function sendShortUrl(exchange: HttpExchange, { state, saveState }: Services): Promise<void> {
  const fields = parseBodyFields(await readBody(exchange.request, MAX_BODY_BYTES))
  const url = removeGuestId(state, asText(fields.url))
  if (!isWebUrl(url)) throw new HttpError(400, 'Only http and https URLs can be shortened.')
  let link = state.links.find((existing) => existing.url === url)
  if (!link) {
    link = { code: createLinkCode(), url }
    state.links.push(link)
    saveState()
  }
  sendJson(exchange.response, { url: buildShortUrl(exchange, link.code) })
}

/**
 * Handles the requests below `/server/link/`: `POST /` shortens a URL, `GET /url/?url=…` returns the original of a
 * short URL, and `GET /CODE/` opens it.
 */
export async function handleLinkRequest(exchange: HttpExchange, services: Services): Promise<void> {
  const { method, path, query, request, response } = exchange
  const { state } = services
  const [codeOrAction] = parsePathSegments(path)
  if (method === 'POST' && !codeOrAction) return sendShortUrl(exchange, services)
  if (method !== 'GET' || !codeOrAction) {
    throw new HttpError(501, `This server does not support ${method} ${path}.`)
  }
  // `sendShortUrl` has removed the id of a guest already, but links that were created earlier can contain one.
  const findUrlByCode = (linkCode?: string): string =>
    removeGuestId(state, state.links.find((link) => link.code === linkCode)?.url ?? '')
  if (codeOrAction === 'url') {
    const shortUrl = parseAbsoluteUrl(query.get('url') ?? '')
    const [, sentCode] = /\/link\/(\w+)\/?$/.exec(shortUrl?.pathname ?? '') ?? []
    return sendJson(response, { url: findUrlByCode(sentCode) })
  }
  const url = parseAbsoluteUrl(findUrlByCode(codeOrAction))
  if (!url) return sendHtml(response, unknownLinkPage)
  // A link to another site is not followed automatically, because the user expects a page of this server.
  if (url.host !== request.headers.host) return sendHtml(response, renderLinkPage(url.href))
  sendResponse(response, 302, '', { Location: url.href })
}
