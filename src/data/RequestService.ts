import type { Context } from '@/core/configuration/Context'
import { AppModes, type AppMode } from '@/core/constants/application/AppModes'
import { ErrorTypes } from '@/core/constants/application/ErrorTypes'
import { getLogger } from '@/core/logging/Logger'
import { describeFailure, isDeviceFull } from '@/data/agent/agentFailures'
import { agentService } from '@/data/agent/agentService'
import { reloadPage } from '@/data/agent/reloadPage'
import type { ServiceResponse } from '@/data/ServiceResponse'
import { isRefusal } from '@/data/isRefusal'
import { RestClient, type RestOptions } from '@/data/RestClient'

export interface RequestOptions extends RestOptions {
  /** Sends the request to the server even if the device could answer it. */
  forceOnline?: boolean
}

type Request = [method: string, controller: string, action: string, data: unknown, options: RequestOptions]

const MAX_LOGGED_DATA_LENGTH = 200

const logger = getLogger('RequestService')
let appMode: AppMode = AppModes.READER

/** Creates the response to a request that neither the server nor the device has processed. */
const createEmptyResponse = (): ServiceResponse<never> => ({
  ok: false,
  status: 200,
  statusText: 'OK',
  data: null,
})

const isUnsupportedRequest = (error: unknown): error is Error =>
  error instanceof Error && 'type' in error && error.type === ErrorTypes.UNSUPPORTED_REST_REQUEST

/**
 * Formats request data for the log, without nested objects and lists: they can contain what the user has written. The
 * ids of books and compilations are at the top level.
 */
const formatForLog = (data: unknown): string =>
  String(JSON.stringify(data, (key, value) => (key && typeof value === 'object' ? undefined : value))).slice(
    0,
    MAX_LOGGED_DATA_LENGTH,
  )

async function sendToServer<T>(request: Request): Promise<ServiceResponse<T>> {
  try {
    const { status, statusText, data } = await RestClient.restRequest<T>(...request)
    return { ok: !isRefusal(data), status, statusText, data }
  } catch (error) {
    if (isUnsupportedRequest(error)) {
      logger.warn(error.message)
      return createEmptyResponse()
    }
    logger.error(error)
    throw error
  }
}

/** Answers requests from the databases on the device if possible, otherwise sends them to the server. */
export const RequestService = {
  init({ mode }: Pick<Context, 'mode'>): void {
    appMode = mode
  },

  /** Waits until the user's credentials have been set, even if only the server can answer the request. */
  async request<T = unknown>(
    method: string,
    controller: string,
    action: string,
    data: unknown = {},
    options: RequestOptions = {},
  ): Promise<ServiceResponse<T>> {
    const request: Request = [method, controller, action, data, options]
    try {
      const isAllowed = await agentService.isAllowRequest(method, controller, action)
      if (isAllowed && !options.forceOnline && appMode !== AppModes.EDITOR) {
        return (await agentService.localRequest(method, controller, action, data)) as ServiceResponse<T>
      }
    } catch (error) {
      const details = `with data: ${formatForLog(data)} and params ${JSON.stringify(options)}`
      const { name } = error as Error
      const report = name === 'not_found' || name === 'signed_out' ? logger.info : logger.error
      report(
        `Get error on request ${method}, ${controller}, ${action}, ${details}, error: ${describeFailure(error)}`,
      )
      // Nothing was saved, because the document was changed during every attempt. The caller sees that from `ok`.
      // After a sign-out, the change would be saved in the documents of the next user.
      if (name === 'conflict' || name === 'signed_out') return createEmptyResponse()
      // Must be checked first, because this error can also have the name "indexed_db_went_bad".
      if (isDeviceFull(error)) throw error
      if (name === 'indexed_db_went_bad') {
        // The browser's database has stopped working. It is opened again when the page is loaded.
        reloadPage()
        return createEmptyResponse()
      }
      // The server may still be able to answer, for example if it has a document that is missing on the device.
    }
    return sendToServer<T>(request)
  },
}
