/*
 * Gives web addresses short links that are stored in the state, and resolves such links again.
 * `answerLinks` chooses by method and first path name: a POST without a name goes to `shorten`, a
 * GET with one looks up a code. Addresses pass through `hideGuest` both before they are stored and
 * after they are found.
 */
import { randomInt } from 'node:crypto'
import type { Exchange } from '../http/Exchange'
import { parseAddress } from '../http/parseAddress'
import { pathNames } from '../http/pathNames'
import { readBody } from '../http/readBody'
import { reply, replyJson, replyPage } from '../http/reply'
import { RequestFailure } from '../http/RequestFailure'
import { linkPage, unknownLinkPage } from '../pages/textPages'
import { bodyFields, textOf } from '../rest/fields'
import type { Services } from '../Services'
import { hideGuest } from './hideGuest'

const LONGEST_BODY = 16 * 1024
const CODE_LENGTH = 10
const SIGNS = '0123456789abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ'

const isWebAddress = (address: string): boolean => /^https?:$/.test(parseAddress(address)?.protocol ?? '')

const shortLink = ({ request }: Exchange, code: string): string =>
  `http://${request.headers.host}/server/link/${code}/`

/** Nobody finds the links of others by counting. */
const createCode = (): string =>
  Array.from({ length: CODE_LENGTH }, () => SIGNS[randomInt(SIGNS.length)]).join('')

async function shorten(exchange: Exchange, { state, keep }: Services): Promise<void> {
  // The address is cleaned before the search below, so two addresses that differ only in a removed
  // `uid` share one code.
  const url = hideGuest(state, textOf(bodyFields(await readBody(exchange.request, LONGEST_BODY)).url))
  if (!isWebAddress(url)) throw new RequestFailure(400, 'Only http and https addresses have short links.')
  // An address that is already stored keeps its code, and then nothing is saved.
  let link = state.links.find((existing) => existing.url === url)
  if (!link) {
    link = { code: createCode(), url }
    state.links.push(link)
    keep()
  }
  replyJson(exchange.response, { url: shortLink(exchange, link.code) })
}

/** Makes short links, reads them, and follows those that stay on this server. */
export async function answerLinks(exchange: Exchange, services: Services): Promise<void> {
  const { method, path, query, request, response } = exchange
  const [code] = pathNames(path)
  const find = (wanted?: string): string =>
    hideGuest(services.state, services.state.links.find((link) => link.code === wanted)?.url ?? '')
  if (method === 'POST' && !code) return shorten(exchange, services)
  if (method !== 'GET' || !code)
    throw new RequestFailure(501, `This server does not support ${method} ${path}.`)
  // This word cannot hide a link, because `createCode` makes codes of ten characters.
  if (code === 'url') {
    // Only the path of the sent address counts, not its host: a path that ends in `/link/zzzz/`
    // gives `zzzz`. Without a match `asked` is undefined, which equals no code.
    const [, asked] = /\/link\/(\w+)\/?$/.exec(parseAddress(query.get('url') ?? '')?.pathname ?? '') ?? []
    return replyJson(response, { url: find(asked) })
  }
  const address = parseAddress(find(code))
  if (!address) return replyPage(response, unknownLinkPage)
  // Whoever presses a link of this server must see it when that leads elsewhere.
  if (address.host !== request.headers.host) return replyPage(response, linkPage(address.href))
  reply(response, 302, '', { Location: address.href })
}
