import type { Router } from 'vue-router'
import { ErrorTypes } from '@/core/constants/application/ErrorTypes'
import { PopupNames } from '@/core/constants/navigation/PopupNames'
import { getLogger } from '@/core/logging/Logger'
import type { AppStore } from '@/core/store'
import { localize } from '@/i18n/LocalizationService'
import { OpenPublicationService } from '@/reader/opening/OpenPublicationService'
import { loadReaderStores } from '@/start/loadReaderStores'

const logger = getLogger('AppService')

async function importAndOpenCompilation(store: AppStore, router: Router, shareId: string): Promise<void> {
  try {
    const { dispatch } = await loadReaderStores(store)
    const slug = await dispatch('CompilationsStore/uploadSharedCompilation', shareId)
    await dispatch('CompilationsStore/initCompilations')
    await OpenPublicationService.openPublication({ slug, staticRedirectFromAbout: true }, router)
  } catch (error) {
    logger.error(`Could not open the shared compilation ${shareId}:`, error)
    const isNoLongerShared = (error as { type?: string }).type === ErrorTypes.UNSUPPORTED_REST_REQUEST
    const text = localize(
      isNoLongerShared ? 'Compilation.noLongerShared.message' : 'Compilation.initCompilations.errorMessage',
    )
    await store.dispatch('ManagePopupStore/openErrorToaster', { text })
  }
}

/**
 * Imports a shared compilation into the user's own, and opens it. Guests cannot have compilations, so they are asked
 * to sign in first.
 */
export async function openSharedCompilation(store: AppStore, router: Router, shareId: string): Promise<void> {
  const open = (): Promise<void> => importAndOpenCompilation(store, router, shareId)
  if (store.getters['UserStore/isLoggedIn']) return open()
  await store.dispatch('ManagePopupStore/openPopup', {
    name: PopupNames.CONNECT,
    popupContext: {
      needRouteChange: false,
      loginCallback: () => void open(),
      // A provider loads the application again after the sign-in. It must then open the same link.
      returnUrl: new URL(`#/?uri=${encodeURIComponent(`/${shareId}/`)}`, location.href).href,
    },
  })
}
