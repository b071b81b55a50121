import type { IncomingMessage, ServerResponse } from 'node:http'
import { setTimeout as wait } from 'node:timers/promises'
import { omit } from 'es-toolkit'
import type { BackEnd } from '../createBackEnd'
import { readBody } from '../http/readBody'
import { sendJson, sendResponse } from '../http/sendResponse'
import { bypassHeader, forwardRequest } from './forwardRequest'
import type { Interception, ReceivedRequest } from './Interception'

interface ActiveInterception {
  interception: Interception
  remainingTimes: number
  whenStopped: Promise<void>
  stop: () => void
}

const maxReceivedRequests = 5000

/**
 * Handles a request whose body has already been read. The body cannot be read again, so the request is sent to the
 * server a second time. Its response is passed on, or cut or lost.
 */
async function forwardAndRespond(
  request: IncomingMessage,
  response: ServerResponse,
  body: Buffer,
  { cutAfterBytes, loseResponse }: Partial<Interception>,
): Promise<void> {
  const original = await forwardRequest(request, body)
  if (loseResponse) {
    // If the connection were closed without any data, browsers would repeat the request by themselves.
    request.socket.end('lost\r\n\r\n')
    return
  }
  // Browsers must not cache a response that was cut off. `sendResponse` sets the new length.
  const headers = omit(original.headers, ['transfer-encoding', 'content-length', 'cache-control'])
  sendResponse(response, original.status, original.body.subarray(0, cutAfterBytes), headers)
}

/** A back end for the tests in one browser profile. It records requests and applies the interceptions of the test. */
export class TestBackEnd {
  /** While this is false, the server closes every connection without a response. */
  isReachable = true
  /** The latest requests, oldest first. */
  readonly receivedRequests: ReceivedRequest[] = []
  private activeInterceptions: ActiveInterception[] = []

  constructor(readonly backEnd: BackEnd) {}

  intercept(interception: Interception): void {
    let stop = (): void => undefined
    const whenStopped = new Promise<void>((resolve) => (stop = resolve))
    const remainingTimes = interception.times ?? Infinity
    this.activeInterceptions.push({ interception, remainingTimes, whenStopped, stop })
  }

  /** Ends the interceptions with this URL, or all. Requests that were on hold continue. */
  stopIntercepting(url?: string): void {
    const isStopped = ({ interception }: ActiveInterception) => url === undefined || interception.url === url
    this.activeInterceptions.filter(isStopped).forEach(({ stop }) => stop())
    this.activeInterceptions = this.activeInterceptions.filter((active) => !isStopped(active))
  }

  /**
   * Records a request to the server, and applies the first interception that matches its URL. Requests for the files of
   * the application are neither recorded nor changed.
   */
  async handleRequest(request: IncomingMessage, response: ServerResponse, next: () => void): Promise<void> {
    const { method = 'GET', url = '/' } = request
    const handleNormally = () => this.backEnd.handleRequest(request, response, next)
    if (!url.startsWith('/server') || request.headers[bypassHeader]) return handleNormally()
    if (!this.isReachable) {
      request.socket.destroy()
      return
    }
    const active = this.activeInterceptions.find(
      ({ interception, remainingTimes }) => remainingTimes > 0 && url.includes(interception.url),
    )
    if (active) active.remainingTimes -= 1
    const received = this.recordRequest(method, url)

    const interception: Partial<Interception> = active?.interception ?? {}
    if (interception.delay) await wait(interception.delay)
    if (interception.hold) await active?.whenStopped
    if (interception.ignoreRange) {
      delete request.headers.range
      // Below "/chunked/", a request without a range fails.
      request.url = url.replace('/chunked/', '/files/')
    }
    if (interception.response) {
      sendJson(response, interception.response.body, interception.response.status)
      return
    }
    const isResponseChanged = interception.cutAfterBytes !== undefined || interception.loseResponse
    const isBodyRecorded = url.startsWith('/server/rest') && ['POST', 'PUT'].includes(method)
    if (!isResponseChanged && !isBodyRecorded) return handleNormally()

    const body = await readBody(request, Infinity)
    received.body = body.toString()
    await forwardAndRespond(request, response, body, interception)
  }

  private recordRequest(method: string, url: string): ReceivedRequest {
    const received: ReceivedRequest = { method, url, body: '' }
    this.receivedRequests.push(received)
    if (this.receivedRequests.length > maxReceivedRequests) this.receivedRequests.shift()
    return received
  }
}
