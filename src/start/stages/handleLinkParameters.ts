import type { Router } from 'vue-router'
import { CookieQueryParamsService } from '@/core/CookieQueryParamsService'
import { getLogger } from '@/core/logging/Logger'
import type { AppStore } from '@/core/store'
import { providerReturnUrl } from '@/session/signIn/providerReturnUrl'

const logger = getLogger('AppService')

async function runLinksHandler(store: AppStore, router: Router): Promise<void> {
  try {
    const { LinksHandlerService } = await import('@/start/links/LinksHandlerService')
    await LinksHandlerService.handle(store, router)
  } catch (error) {
    logger.error('The link that has opened the application could not be handled:', error)
  }
}

/** Handles the parameters of the link that has opened the application. It can sign the user in, for example. */
export async function handleLinkParameters(store: AppStore, router: Router): Promise<void> {
  if (store.getters['ContextStore/inIframe']) return
  const hasParameters = Object.keys(CookieQueryParamsService.getAllParams(router)).length > 0
  if (hasParameters) await runLinksHandler(store, router)
  providerReturnUrl.forgetTabCode()
}
