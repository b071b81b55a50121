/*
 * Stands between a browser and its back end and can alter what the browser receives. A request
 * below `/server` is matched against the standing interferences and recorded, then waits if told
 * to. After that it gets a prepared answer, goes to the back end untouched, or is read in full and
 * repeated through `forward`, so that its body can be recorded and its answer cut or lost.
 */
import type { IncomingMessage, ServerResponse } from 'node:http'
import { setTimeout as wait } from 'node:timers/promises'
import type { BackEnd } from '../createBackEnd'
import { readBody } from '../http/readBody'
import { sendResponse, sendJson } from '../http/sendResponse'
import { forward, forwardedHeader } from './forward'
import type { Interference, SeenRequest } from './Interference'

/**
 * `left` counts down from `times` or stays at Infinity. A held request awaits `takenBack`, which
 * `takeBack` resolves.
 */
interface Standing {
  interference: Interference
  left: number
  takenBack: Promise<void>
  takeBack: () => void
}

const maxSeenRequests = 5000

/** One back-end of its own for a browser profile, and what its test does to the answers. */
export class TestRoom {
  isReachable = true
  readonly seenRequests: SeenRequest[] = []
  private standing: Standing[] = []

  constructor(readonly backEnd: BackEnd) {}

  interfere(interference: Interference): void {
    let takeBack = (): void => undefined
    // The executor runs at once, so `takeBack` is already the resolver when it is stored.
    const takenBack = new Promise<void>((resolve) => (takeBack = resolve))
    this.standing.push({ interference, left: interference.times ?? Infinity, takenBack, takeBack })
  }

  /** Ends the interferences with this address, or all; what was held back goes on. */
  takeBack(address?: string): void {
    const isMeant = ({ interference }: Standing) => address === undefined || interference.address === address
    this.standing.filter(isMeant).forEach(({ takeBack }) => takeBack())
    this.standing = this.standing.filter((entry) => !isMeant(entry))
  }

  async handle(request: IncomingMessage, response: ServerResponse, next: () => void): Promise<void> {
    const { method = 'GET', url: address = '/' } = request
    const goOn = () => this.backEnd.handle(request, response, next)
    if (!address.startsWith('/server') || request.headers[forwardedHeader]) return goOn()
    if (!this.isReachable) return void request.socket.destroy()
    // The first match with turns left wins: of two entries for one address with `times: 1`, the
    // second meets the second request.
    const entry = this.standing.find(
      ({ interference, left }) => left > 0 && address.includes(interference.address),
    )
    const seen: SeenRequest = { method, address, body: '' }
    this.seenRequests.push(seen)
    if (this.seenRequests.length > maxSeenRequests) this.seenRequests.shift()
    // Counted before the first `await`, so that a request arriving during a delay cannot use the
    // same turn.
    if (entry) entry.left -= 1
    const { delay, hold, answer, cutTo, lose, ignoreRange } = entry?.interference ?? {}
    if (delay) await wait(delay)
    if (hold) await entry?.takenBack
    if (ignoreRange) {
      delete request.headers.range
      request.url = address.replace('/chunked/', '/files/')
    }
    if (answer) return sendJson(response, answer.body, answer.status)
    const isRest = address.startsWith('/server/rest') && ['POST', 'PUT'].includes(method)
    // A `cutTo` of 0 is a valid cut, hence the comparison with undefined.
    if (cutTo === undefined && !lose && !isRest) return goOn()

    // This uses up the request stream, so the back end can no longer handle this request directly.
    const body = await readBody(request, Infinity)
    seen.body = body.toString()
    const { status, headers, body: whole } = await forward(request, body)
    // After a bare end of the connection a browser would send the request again by itself.
    if (lose) return void request.socket.end('lost\r\n\r\n')
    // A browser would keep what was cut short.
    const { 'transfer-encoding': _, 'content-length': __, 'cache-control': ___, ...others } = headers
    sendResponse(response, status, whole.subarray(0, cutTo), others)
  }
}
