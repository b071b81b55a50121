import { randomInt } from 'node:crypto'
import type { HttpExchange } from '../http/HttpExchange'
import { parseAbsoluteUrl } from '../http/parseAbsoluteUrl'
import { parsePathSegments } from '../http/parsePathSegments'
import { readBody } from '../http/readBody'
import { sendResponse, sendJson, sendHtml } from '../http/sendResponse'
import { HttpError } from '../http/HttpError'
import { renderLinkPage, unknownLinkPage } from '../pages/textPages'
import { parseBodyFields, asText } from '../rest/fields'
import type { Services } from '../Services'
import { removeGuestId } from './removeGuestId'

const LONGEST_BODY = 16 * 1024
const CODE_LENGTH = 10
const SIGNS = '0123456789abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ'

const isWebAddress = (address: string): boolean => /^https?:$/.test(parseAbsoluteUrl(address)?.protocol ?? '')

const shortLink = ({ request }: HttpExchange, code: string): string =>
  `http://${request.headers.host}/server/link/${code}/`

/** Nobody finds the links of others by counting. */
const createCode = (): string =>
  Array.from({ length: CODE_LENGTH }, () => SIGNS[randomInt(SIGNS.length)]).join('')

async function shorten(exchange: HttpExchange, { state, saveState }: Services): Promise<void> {
  const url = removeGuestId(
    state,
    asText(parseBodyFields(await readBody(exchange.request, LONGEST_BODY)).url),
  )
  if (!isWebAddress(url)) throw new HttpError(400, 'Only http and https addresses have short links.')
  let link = state.links.find((existing) => existing.url === url)
  if (!link) {
    link = { code: createCode(), url }
    state.links.push(link)
    saveState()
  }
  sendJson(exchange.response, { url: shortLink(exchange, link.code) })
}

/** Makes short links, reads them, and follows those that stay on this server. */
export async function handleLinkRequest(exchange: HttpExchange, services: Services): Promise<void> {
  const { method, path, query, request, response } = exchange
  const [code] = parsePathSegments(path)
  const find = (wanted?: string): string =>
    removeGuestId(services.state, services.state.links.find((link) => link.code === wanted)?.url ?? '')
  if (method === 'POST' && !code) return shorten(exchange, services)
  if (method !== 'GET' || !code) throw new HttpError(501, `This server does not support ${method} ${path}.`)
  if (code === 'url') {
    const [, asked] = /\/link\/(\w+)\/?$/.exec(parseAbsoluteUrl(query.get('url') ?? '')?.pathname ?? '') ?? []
    return sendJson(response, { url: find(asked) })
  }
  const address = parseAbsoluteUrl(find(code))
  if (!address) return sendHtml(response, unknownLinkPage)
  // Whoever presses a link of this server must see it when that leads elsewhere.
  if (address.host !== request.headers.host) return sendHtml(response, renderLinkPage(address.href))
  sendResponse(response, 302, '', { Location: address.href })
}
