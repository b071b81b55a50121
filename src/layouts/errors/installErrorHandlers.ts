import type { App } from 'vue'
import { CookieQueryParamsService } from '@/core/CookieQueryParamsService'
import { generateComponentTrace } from '@/core/logging/ComponentTrace'
import { getLogger } from '@/core/logging/Logger'
import { currentLayout } from '@/layouts/errors/currentLayout'
import { createErrorRecord } from '@/layouts/errors/ErrorRecord'

/** The framework's warnings that tell of a failure; the others are a matter for developers. */
const TELLS_OF_FAILURE =
  /^(Failed to resolve|Component is missing|Invalid VNode type|Invalid vnode type|Unhandled error)/

const logger = getLogger('default')

/** A link that led into an error must not lead there again after the reload. */
function removeLinkParameters(): void {
  const { router } = currentLayout
  try {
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
  removeLinkParameters()
  logger.error(`Get error in global handler error: ${error} stack: ${stack}`)
}

/** Everything that the framework catches ends in one display. */
export function installErrorHandlers(app: App): void {
  app.config.errorHandler = (error, component) => handleError(error, generateComponentTrace(component))
  app.config.warnHandler = (warning, _component, trace) => {
    if (TELLS_OF_FAILURE.test(warning)) currentLayout.showError(createErrorRecord(warning, '', trace))
    else logger.warn(warning, trace)
  }
}
