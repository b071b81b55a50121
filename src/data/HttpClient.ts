import { BuiltInConfiguration } from '@/core/configuration/BuiltInConfiguration'
import { AppConstants } from '@/core/constants/AppConstants'
import { ErrorTypes } from '@/core/constants/application/ErrorTypes'
import { getLogger } from '@/core/logging/Logger'
import type { ReadStore } from '@/core/store'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'
import { ConnectionChecker } from '@/data/ConnectionChecker'
import { createRetryPlanner } from '@/data/createRetryPlanner'
import { fetchResponse, type HttpResponse } from '@/data/fetchResponse'
import { HttpFailure } from '@/data/HttpFailure'
import type { HttpRequest } from '@/data/HttpRequest'
import { getUri } from '@/data/requestConversion'
import { abortAfterTimeout, lastArrival, MAX_ATTEMPTS } from '@/data/requestTimeouts'
import { OnlineStatusMonitor } from '@/platform/OnlineStatusMonitor'

export interface PendingResponse<T> extends Promise<HttpResponse<T>> {
  /** Aborts the request. If the reason has the type "cancelRequest", the application stays online. */
  cancel(reason: unknown): void
}

type GetOptions = Omit<HttpRequest, 'url' | 'method'> & { maxTimeout?: number }

const healthCheckUrl = `${BuiltInConfiguration.serverUrl}healthcheck`
/** With these statuses, the server says that it does not know the request. The application then stays online. */
const UNSUPPORTED_STATUSES = [400, 501]
/** In ms. If the browser has aborted a request, it would also abort a repetition that starts immediately. */
const REPEAT_PAUSE = 50

/**
 * The time that a health check has after a request was aborted, in ms. It is short, because the user has already waited
 * for the response.
 */
const LATE_CHECK_LIMIT = 3000

const logger = getLogger('HttpClient')
let store: ReadStore | undefined
let runningCheck: Promise<boolean> | undefined

/** Runs while the application is offline. */
const checker = new ConnectionChecker(checkConnection, OnlineStatusMonitor.setOnline)

/**
 * Tells the listeners, after a pause, that they can repeat failed requests. Called after a request has failed although
 * the server can be reached.
 */
const planRetryRound: () => Promise<void> = createRetryPlanner(async () => {
  // While the application is offline, `checker` notifies the listeners.
  if (!OnlineStatusMonitor.checkIsOnline()) return
  if (await checkConnection()) OnlineStatusMonitor.setOnline()
  // The check has failed, but has not started `checker`, because the phone application is paused.
  else if (OnlineStatusMonitor.checkIsOnline()) void planRetryRound()
})

/** While the phone application is paused, a failed request does not count as a lost connection. */
const isPaused = (): boolean => store?.getters['ContextStore/isAppInBackground'] === true

function switchOffline(): void {
  if (isPaused()) return
  if (OnlineStatusMonitor.checkIsOnline()) OnlineStatusMonitor.setOffline()
  void checker.startChecking()
}

/** Whether the server has responded with an error. Otherwise, no response has arrived, or only a part of it. */
const hasErrorStatus = ({ request }: HttpFailure): boolean => request.status >= 400

/**
 * Logs an unexpected answer to the health check. If the back end has a mistake there, users see only that they are
 * offline, so the log is the only hint.
 */
function logUnhealthyAnswer(status: number): void {
  // Not logged again by the checks that are repeated while the application is offline.
  if (!OnlineStatusMonitor.checkIsOnline()) return
  logger.warn(
    `The application switches offline, because "healthcheck" has answered with status ${status}, but not with {"status":"OK"}`,
  )
}

async function requestHealth(): Promise<boolean> {
  const request = { url: `${healthCheckUrl}?t=${Date.now()}`, timeout: AppConstants.MAX_TIMEOUT }
  const isHealthy = await fetchWithRetries<{ status?: string } | null>(request, new AbortController()).then(
    ({ data, status }) => {
      if (data?.status === 'OK') return true
      logUnhealthyAnswer(status)
      return false
    },
    (failure: HttpFailure) => {
      if (hasErrorStatus(failure)) logUnhealthyAnswer(failure.request.status)
      return isDelayedByFiles(failure)
    },
  )
  if (!isHealthy) switchOffline()
  return isHealthy
}

/**
 * Returns whether the server is healthy, and switches the application offline if it is not. Requests that fail at the
 * same time share one check.
 */
function checkConnection(): Promise<boolean> {
  runningCheck ??= requestHealth().finally(() => (runningCheck = undefined))
  return runningCheck
}

const isGet = ({ method = 'get' }: HttpRequest): boolean => method.toLowerCase() === 'get'

const isUnsupportedRequest = ({ request: { status }, config }: HttpFailure): boolean =>
  UNSUPPORTED_STATUSES.includes(status) || config.expectedStatuses?.includes(status) === true

const isCancellation = (reason: unknown): boolean =>
  typeof reason === 'object' &&
  reason !== null &&
  'type' in reason &&
  reason.type === ErrorTypes.CANCEL_REQUEST

/** Whether the connection is slow, but not lost, because a part of a file has just arrived. */
const areFilesArriving = (): boolean => performance.now() - lastArrival.ofFile < AppConstants.MAX_TIMEOUT

/**
 * Whether files that arrive on a slow connection have delayed another request. The connection is not lost then.
 * Requests for files do not count, because they have already been given more time.
 */
const isDelayedByFiles = ({ hasTimedOut, config }: HttpFailure): boolean =>
  hasTimedOut && isGet(config) && !config.filePurpose && areFilesArriving()

/** Returns whether the server can be reached after a request has failed. */
function isServerReachable(failure: HttpFailure): Promise<boolean> | boolean {
  if (isDelayedByFiles(failure)) return true
  if (!failure.isAborted) return checkConnection()
  return Promise.race([checkConnection(), PromiseUtils.wait(LATE_CHECK_LIMIT).then(areFilesArriving)])
}

/** Sets the type of the failure, and switches the application offline if the connection is lost. */
async function handleFailure(failure: HttpFailure): Promise<void> {
  if (isUnsupportedRequest(failure)) {
    failure.type = ErrorTypes.UNSUPPORTED_REST_REQUEST
    return
  }
  if (isCancellation(failure.reason) || isPaused()) {
    failure.type = ErrorTypes.CANCEL_REQUEST
    return
  }
  failure.type = ErrorTypes.NETWORK_ERROR
  if (!navigator.onLine) switchOffline()
  if (!OnlineStatusMonitor.checkIsOnline()) return
  // A single failed request does not prove that the connection is lost: one part of the server can be out of order, or
  // the browser can block the request. The caller gets the failure only after the check, so that `OnlineStatusMonitor`
  // is up to date.
  if (await isServerReachable(failure)) void planRetryRound()
  else switchOffline()
}

/**
 * Checks the connection during requests with a long timeout, and aborts the request if the server cannot be reached.
 * Long timeouts are meant for slow connections, not for lost ones. Downloads are not checked, so they may wait for
 * their whole timeout. Returns a function that cancels the check.
 */
function abortIfUnreachable({ timeout = 0, filePurpose }: HttpRequest, aborter: AbortController): () => void {
  if (filePurpose === 'download' || timeout <= AppConstants.MAX_TIMEOUT) return () => undefined
  const timer = setTimeout(async () => {
    const previousArrival = lastArrival.ofAnyData
    const isReachable = (await checkConnection()) || lastArrival.ofAnyData !== previousArrival
    if (!isReachable) aborter.abort('Network Error: the server cannot be reached')
  }, AppConstants.MAX_TIMEOUT)
  return () => clearTimeout(timer)
}

/**
 * Repeats a GET request if no complete response has arrived. The response may have been lost, or the browser has
 * aborted the request, because the user has quickly gone back and forward or clicked "Stop". The page may still need
 * the data.
 *
 * Each attempt has the whole timeout, because the device may have changed to another network. Only files have one timeout
 * for all attempts.
 */
async function fetchWithRetries<T>(request: HttpRequest, aborter: AbortController): Promise<HttpResponse<T>> {
  const { signal } = aborter
  const lastAttempt = isGet(request) ? MAX_ATTEMPTS - 1 : 0
  let cancelTimeout = abortAfterTimeout(request, aborter)
  try {
    for (let attempt = 0; ; attempt += 1) {
      try {
        return await fetchResponse<T>(request, signal, attempt)
      } catch (failure) {
        const hasResponse = failure instanceof HttpFailure && hasErrorStatus(failure)
        if (attempt === lastAttempt || hasResponse || signal.aborted || !navigator.onLine) throw failure
        await PromiseUtils.wait(REPEAT_PAUSE)
      }
      if (!request.filePurpose) {
        cancelTimeout()
        cancelTimeout = abortAfterTimeout(request, aborter)
      }
    }
  } finally {
    cancelTimeout()
  }
}

/**
 * Sends a request even if the application is offline. Unlike `http` and `get`, this adds no default timeout.
 *
 * Three timers can abort the request. `abortAfterTimeout` and `abortIfUnreachable` end it completely.
 * `createLossTimer`, which `fetchResponse` uses for files, ends only the current attempt.
 */
async function send<T>(request: HttpRequest, aborter = new AbortController()): Promise<HttpResponse<T>> {
  const cancelCheck = abortIfUnreachable(request, aborter)
  try {
    return await fetchWithRetries<T>(request, aborter)
  } catch (failure) {
    if (failure instanceof HttpFailure) await handleFailure(failure)
    throw failure
  } finally {
    cancelCheck()
  }
}

const createOfflineFailure = (message: string, request: HttpRequest): HttpFailure =>
  Object.assign(new HttpFailure(message, request), { type: ErrorTypes.NETWORK_ERROR })

/** Sends a request with the default timeout, unless it has its own. Rejects while the application is offline. */
function http<T = unknown>(request: HttpRequest): PendingResponse<T> {
  const aborter = new AbortController()
  const response = OnlineStatusMonitor.checkIsOnline()
    ? send<T>({ ...request, timeout: request.timeout || AppConstants.MAX_TIMEOUT }, aborter)
    : Promise.reject(createOfflineFailure('Network Error http try to send request in offline mode', request))
  return Object.assign(response, { cancel: (reason: unknown) => aborter.abort(reason) })
}

/** Sends a GET request. Ignores `timeout`, but uses `maxTimeout`. Rejects while the application is offline. */
async function get<T = unknown>(url: string, options: GetOptions = {}): Promise<HttpResponse<T>> {
  const { maxTimeout = AppConstants.MAX_TIMEOUT, ...rest } = options
  const request = { ...rest, url, timeout: maxTimeout }
  if (OnlineStatusMonitor.checkIsOnline()) return send<T>(request)
  throw createOfflineFailure('Network Error getRequest try to send get request in offline mode', request)
}

/** Sends all requests of the application, and switches it offline when the connection is lost. */
export const HttpClient = {
  init: (context: { store: ReadStore }): void => {
    store = context.store
  },
  http,
  get,
  send,
  getUri,
}
