import type { App } from 'vue'
import { CookieQueryParamsService } from '@/core/CookieQueryParamsService'
import { generateComponentTrace } from '@/core/logging/ComponentTrace'
import { getLogger } from '@/core/logging/Logger'
import { currentLayout } from '@/layouts/errors/currentLayout'
import { createErrorRecord } from '@/layouts/errors/ErrorRecord'

/** Vue's warnings that a part of the page is missing. They are shown as errors, all others are only logged. */
const FAILURE_WARNING =
  /^(Failed to resolve|Component is missing|Invalid VNode type|Invalid vnode type|Unhandled error)/

const logger = getLogger('default')

/** Removes the parameters of the URL. If they have caused the error, it must not happen again after the reload. */
function removeUrlParameters(): void {
  const { router } = currentLayout
  try {
    // The error may have happened before the layout exists.
    if (!router) throw new Error('no router')
    if (Object.keys(CookieQueryParamsService.getAllParams(router)).length) {
      CookieQueryParamsService.removeAllParams(router)
    }
  } catch (error) {
    logger.error(`Get error on remove query params error: ${error}`)
  }
}

function handleError(error: unknown, info = ''): void {
  const { message, stack } = error instanceof Error ? error : { message: String(error ?? ''), stack: '' }
  currentLayout.showError(createErrorRecord(message, stack, info))
  removeUrlParameters()
  logger.error(`Get error in global handler error: ${error} stack: ${stack}`)
}

/** Shows the errors that Vue catches, and the warnings that mean a failure. */
export function installErrorHandlers(app: App): void {
  app.config.errorHandler = (error, component) => handleError(error, generateComponentTrace(component))
  app.config.warnHandler = (warning, _component, trace) => {
    if (FAILURE_WARNING.test(warning)) currentLayout.showError(createErrorRecord(warning, '', trace))
    else logger.warn(warning, trace)
  }
}
