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
  /** Asks the server although the device could answer. */
  forceOnline?: boolean
}

type Request = [method: string, controller: string, action: string, data: unknown, options: RequestOptions]

const LOGGED_DATA_LENGTH = 200

const logger = getLogger('RequestService')
let appMode: AppMode = AppModes.READER

const emptyAnswer = (): ServiceResponse<never> => ({ ok: false, status: 200, statusText: 'OK', data: null })

const isUnsupported = (error: unknown): error is Error =>
  error instanceof Error && 'type' in error && error.type === ErrorTypes.UNSUPPORTED_REST_REQUEST

/** Says which book or compilation it is about; what users write lies deeper, and stays out. */
const describeData = (data: unknown): string =>
  String(JSON.stringify(data, (key, value) => (key && typeof value === 'object' ? undefined : value))).slice(
    0,
    LOGGED_DATA_LENGTH,
  )

async function serverRequest<T>(request: Request): Promise<ServiceResponse<T>> {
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
  init({ mode }: Pick<Context, 'mode'>): void {
    appMode = mode
  },

  /** The first request waits until a user's credentials were set, also when only the server can answer it. */
  async request<T = unknown>(
    method: string,
    controller: string,
    action: string,
    data: unknown = {},
    options: RequestOptions = {},
  ): Promise<ServiceResponse<T>> {
    const isAllowed = await agentService.isAllowRequest(method, controller, action)
    const request: Request = [method, controller, action, data, options]
    if (!isAllowed || options.forceOnline || appMode === AppModes.EDITOR) return serverRequest<T>(request)
    try {
      return (await agentService.localRequest(method, controller, action, data)) as ServiceResponse<T>
    } catch (error) {
      const details = `with data: ${describeData(data)} and params ${JSON.stringify(options)}`
      const { name } = error as Error
      const report = name === 'not_found' ? logger.info : logger.error
      report(
        `Get error on request ${method}, ${controller}, ${action}, ${details}, error: ${describeFailure(error)}`,
      )
      if (name === 'conflict') return emptyAnswer()
      if (isDeviceFull(error)) throw error
      if (name !== 'indexed_db_went_bad') return serverRequest<T>(request)
      reloadPage()
      return emptyAnswer()
    }
  },
}
