import { ErrorTypes } from '@/core/constants/application/ErrorTypes'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'
import type { HttpResponse } from '@/data/fetchResponse'
import { HttpClient, type PendingResponse } from '@/data/HttpClient'
import type { HttpRequest } from '@/data/HttpRequest'
import { isRefusal } from '@/data/isRefusal'

interface RestContext {
  serverUrl: string
  parameters: { EpubConfig: Readonly<Record<string, string>> }
}

export interface RestOptions {
  /** In ms. */
  timeout?: number
  /** The MIME type of a file that is sent as the body. */
  fileType?: string
  expectedStatuses?: readonly number[]
  filePurpose?: HttpRequest['filePurpose']
  /** Sent as part of the URL, but only together with a file. */
  [other: string]: unknown
}

/** Resolved by `init`. Earlier requests wait for it. */
const initialized = PromiseUtils.createDeferred()
/** The path of each controller on the server, for example under the key "SessionPath". */
let restConfig: RestContext['parameters']['EpubConfig'] = {}
let serverUrl = ''
let runId = ''
let renewSession: ((runId: string) => Promise<boolean>) | undefined

/** `action` can contain parameters, for example "info?a=1". */
function getUrlString(controller: string, action = ''): string {
  const path = restConfig[`${controller}Path`]
  if (path === undefined) {
    const error = new Error(`Incorrect controller passed: ${controller} action: ${action}`)
    throw Object.assign(error, { type: ErrorTypes.UNSUPPORTED_REST_REQUEST })
  }
  const url = `${serverUrl}${path}/${action}`
  return runId ? `${url}${url.includes('?') ? '&' : '?'}RunId=${runId}` : url
}

/** Returns the part of a request that contains its data. If the data is a file, the options are sent in the URL. */
function toRequestFields(data: unknown, options: RestOptions): Partial<HttpRequest> {
  return options.fileType ? { data, headers: { 'Content-Type': undefined }, params: options } : { data }
}

/** Builds a request. `action` can be left out: if it is an object, it is the data, and `data` is ignored. */
async function createRequestParams(
  method: string,
  controller: string,
  action: string | object,
  data?: unknown,
  options: RestOptions = {},
): Promise<HttpRequest> {
  await initialized.promise
  if (typeof action === 'object') return createRequestParams(method, controller, '', action, options)
  const { timeout = 0, expectedStatuses, filePurpose } = options
  const request = { method, url: getUrlString(controller, action), timeout, expectedStatuses, filePurpose }
  if (data === undefined || data === null) return request
  if (['post', 'put'].includes(method.toLowerCase())) return { ...request, ...toRequestFields(data, options) }
  return { ...request, params: typeof data === 'object' ? data : { id: data } }
}

const sendReq = <T = unknown>(request: HttpRequest): PendingResponse<T> => HttpClient.http<T>(request)

/** Always sends requests to the server. `RequestService` answers them from the device if it can. */
export const RestClient = {
  init(context: RestContext): void {
    restConfig = context.parameters.EpubConfig
    serverUrl = context.serverUrl
    initialized.resolve()
  },
  setRunId(id: string): void {
    runId = id
  },
  getRunId: (): string => runId,
  /**
   * Sets the function that is called when the server refuses a request, because the session may have expired. If it
   * resolves to true, there is a new session and the request is sent again.
   */
  setSessionRenewal(renew: typeof renewSession): void {
    renewSession = renew
  },
  getUrlString,
  createRequestParams,
  sendReq,
  async restRequest<T = unknown>(
    ...request: Parameters<typeof createRequestParams>
  ): Promise<HttpResponse<T>> {
    const params = await createRequestParams(...request)
    const usedRunId = runId
    const response = await sendReq<T>(params)
    // A refused request to the controller "Session" must not renew the session, because `renewSession` itself sends
    // such requests.
    if (!renewSession || request[1] === 'Session' || !isRefusal(response.data)) return response
    return (await renewSession(usedRunId)) ? sendReq<T>(await createRequestParams(...request)) : response
  },
  createLink: async (request: HttpRequest): Promise<string> => HttpClient.getUri(request),
}
