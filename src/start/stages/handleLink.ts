import type { Router } from 'vue-router'
import { CookieQueryParamsService } from '@/core/CookieQueryParamsService'
import { getLogger } from '@/core/logging/Logger'
import type { AppStore } from '@/core/store'

const logger = getLogger('AppService')

/** A link may sign in, confirm a registration or invite to one. */
export async function handleLink(store: AppStore, router: Router): Promise<void> {
  const link = CookieQueryParamsService.getAllParams(router)
  if (store.getters['ContextStore/inIframe'] || !Object.keys(link).length) return
  try {
    const { LinksHandlerService } = await import('@/start/links/LinksHandlerService')
    await LinksHandlerService.handle(store, router)
  } catch (error) {
    logger.error('The link that opened the application was not followed:', error)
  }
}
