import { ErrorTypes } from '@/core/constants/application/ErrorTypes'
import { getLogger } from '@/core/logging/Logger'
import { RestClient, type RestOptions } from '@/data/RestClient'

export interface RequestOptions extends RestOptions {
  forceOnline?: boolean
}

/** `ok` is false when nobody took the request, and when it was refused. */
export interface Answer<T = unknown> {
  ok: boolean
  status: number
  statusText: string
  data: T | null
}

const logger = getLogger('RequestService')

const emptyAnswer = (): Answer<never> => ({ ok: false, status: 200, statusText: 'OK', data: null })

function isRefusal(data: unknown): boolean {
  if (typeof data !== 'object' || data === null || Array.isArray(data)) return false
  return 'message' in data || ('status' in data && data.status === 'ERROR')
}

const isUnsupported = (error: unknown): error is Error =>
  error instanceof Error && 'type' in error && error.type === ErrorTypes.UNSUPPORTED_REST_REQUEST

async function serverRequest<T>(
  ...request: Parameters<typeof RestClient.createRequestParams>
): Promise<Answer<T>> {
  try {
    const { status, statusText, data } = await RestClient.restRequest<T>(...request)
    return { ok: !isRefusal(data), status, statusText, data }
  } catch (error) {
    if (isUnsupported(error)) {
      logger.warn(error.message)
      return emptyAnswer()
    }
    logger.error(error)
    throw error
  }
}

/** Where requests go that the device may answer itself. */
export const RequestService = {
  init(): void {},
  request: <T = unknown>(
    method: string,
    controller: string,
    action: string,
    data: unknown = {},
    options: RequestOptions = {},
  ): Promise<Answer<T>> => serverRequest<T>(method, controller, action, data, options),
}
