import { BuiltInConfiguration } from '@/core/configuration/BuiltInConfiguration'
import { AppConstants } from '@/core/constants/AppConstants'
import { ErrorTypes } from '@/core/constants/application/ErrorTypes'
import type { ReadStore } from '@/core/store'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'
import { ConnectionChecker } from '@/data/ConnectionChecker'
import { fetchResponse, getUri, type HttpResponse, lastArrival } from '@/data/fetchResponse'
import { HttpFailure } from '@/data/HttpFailure'
import type { HttpRequest } from '@/data/HttpRequest'
import { OnlineStatusMonitor } from '@/platform/OnlineStatusMonitor'

export interface PendingResponse<T> extends Promise<HttpResponse<T>> {
  /** A reason of the type "cancelRequest" leaves the application online. */
  cancel(reason: unknown): void
}

type GetOptions = Omit<HttpRequest, 'url' | 'method'> & { maxTimeout?: number }

const checkUrl = `${BuiltInConfiguration.serverUrl}healthcheck`
const UNSUPPORTED_STATUSES = [400, 501]
const MOST_REPEATS = 2
/** In ms: the browser breaks off what begins at once. */
const REPEAT_PAUSE = 50

let store: ReadStore | undefined
let isConnectionLost = false

const checker = new ConnectionChecker(checkConnection, () => {
  isConnectionLost = false
  OnlineStatusMonitor.setOnline()
})

async function checkConnection(): Promise<boolean> {
  const request = { url: `${checkUrl}?t=${Date.now()}`, timeout: AppConstants.MAX_TIMEOUT }
  return send<{ status?: string } | null>(request).then(
    ({ data }) => data?.status === 'OK',
    () => false,
  )
}

function switchOffline(): void {
  if (isConnectionLost) return
  OnlineStatusMonitor.setOffline()
  void checker.startChecking()
  isConnectionLost = true
}

/** Otherwise nothing has come, or only a part. */
const isAnswer = ({ request }: HttpFailure): boolean => request.status >= 400

const isReading = ({ method = 'get' }: HttpRequest): boolean => method.toLowerCase() === 'get'

const isUnsupported = ({ request: { status }, config }: HttpFailure): boolean =>
  UNSUPPORTED_STATUSES.includes(status) || config.answers?.includes(status) === true

const isCancelRequest = (reason: unknown): boolean =>
  typeof reason === 'object' &&
  reason !== null &&
  'type' in reason &&
  reason.type === ErrorTypes.CANCEL_REQUEST

/** On a slow line the files of a book hold up other answers: that network is not lost. They themselves were patient. */
const isOvertaken = ({ isLate, config }: HttpFailure): boolean =>
  isLate &&
  isReading(config) &&
  !config.patience &&
  performance.now() - lastArrival.ofPatient < AppConstants.MAX_TIMEOUT

async function classify(failure: HttpFailure): Promise<void> {
  if (isUnsupported(failure)) {
    failure.type = ErrorTypes.UNSUPPORTED_REST_REQUEST
  } else if (isCancelRequest(failure.reason) || store?.getters['ContextStore/isAppInBackground']) {
    failure.type = ErrorTypes.CANCEL_REQUEST
  } else {
    failure.type = ErrorTypes.NETWORK_ERROR
    // Whoever asks anew when the network is back is told after the next check.
    if (isOvertaken(failure)) void checker.startChecking()
    // What was sent is not sent twice: a check, which is repeated, tells whether the server is away. Whoever has sent it
    // goes on by that.
    else if (isReading(failure.config) || isAnswer(failure) || !navigator.onLine) switchOffline()
    else await checkConnection()
  }
}

/** Long time-outs are for slow lines: whether the server is there at all is asked sooner. */
function endWithoutServer({ timeout = 0, patience }: HttpRequest, aborter: AbortController): () => void {
  if (patience === Infinity || timeout <= AppConstants.MAX_TIMEOUT) return () => undefined
  const timer = setTimeout(async () => {
    const last = lastArrival.ofAny
    const isThere = (await checkConnection()) || lastArrival.ofAny !== last
    if (!isThere) aborter.abort('Network Error: the server is away')
  }, AppConstants.MAX_TIMEOUT)
  return () => clearTimeout(timer)
}

/**
 * Who presses Back and Forward quickly, or "Stop", makes the browser break off whatever loads. That looks like a lost
 * network, and what only reads is read again: it may be the page that he has come to.
 */
async function fetchAgain<T>(request: HttpRequest, aborter: AbortController): Promise<HttpResponse<T>> {
  for (let triesLeft = isReading(request) ? MOST_REPEATS : 0; ; triesLeft -= 1) {
    try {
      return await fetchResponse<T>(request, aborter)
    } catch (failure) {
      const isAnswered = failure instanceof HttpFailure && isAnswer(failure)
      if (!triesLeft || isAnswered || aborter.signal.aborted || !navigator.onLine) throw failure
      await PromiseUtils.wait(REPEAT_PAUSE)
    }
  }
}

/** Also while offline and without a time-out of its own; every request of the application goes through here. */
async function send<T>(request: HttpRequest, aborter = new AbortController()): Promise<HttpResponse<T>> {
  const stopAsking = endWithoutServer(request, aborter)
  try {
    return await fetchAgain<T>(request, aborter)
  } catch (failure) {
    if (failure instanceof HttpFailure) await classify(failure)
    throw failure
  } finally {
    stopAsking()
  }
}

const refuse = (message: string, request: HttpRequest): HttpFailure =>
  Object.assign(new HttpFailure(message, request), { type: ErrorTypes.NETWORK_ERROR })

function http<T = unknown>(request: HttpRequest): PendingResponse<T> {
  const aborter = new AbortController()
  const response = OnlineStatusMonitor.checkIsOnline()
    ? send<T>({ ...request, timeout: request.timeout || AppConstants.MAX_TIMEOUT }, aborter)
    : Promise.reject(refuse('Network Error http try to send request in offline mode', request))
  return Object.assign(response, { cancel: (reason: unknown) => aborter.abort(reason) })
}

async function get<T = unknown>(url: string, options: GetOptions = {}): Promise<HttpResponse<T>> {
  const { maxTimeout = AppConstants.MAX_TIMEOUT, ...rest } = options
  const request = { ...rest, url, timeout: maxTimeout }
  if (OnlineStatusMonitor.checkIsOnline()) return send<T>(request)
  throw refuse('Network Error getRequest try to send get request in offline mode', request)
}

export const HttpClient = {
  init: (context: { store: ReadStore }): void => {
    store = context.store
  },
  http,
  get,
  send,
  getUri,
}
