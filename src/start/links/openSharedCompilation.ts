import type { Router } from 'vue-router'
import { ErrorTypes } from '@/core/constants/application/ErrorTypes'
import { PopupNames } from '@/core/constants/navigation/PopupNames'
import { getLogger } from '@/core/logging/Logger'
import type { AppStore } from '@/core/store'
import { localize } from '@/i18n/LocalizationService'
import { OpenPublicationService } from '@/reader/opening/OpenPublicationService'
import { loadReaderStores } from '@/start/loadReaderStores'

const logger = getLogger('AppService')

async function takeAndOpen(store: AppStore, router: Router, shareId: string): Promise<void> {
  try {
    const { dispatch } = await loadReaderStores(store)
    const slug = await dispatch('CompilationsStore/uploadSharedCompilation', shareId)
    await dispatch('CompilationsStore/initCompilations')
    await OpenPublicationService.openPublication({ slug, staticRedirectFromAbout: true }, router)
  } catch (error) {
    logger.error(`The shared ${shareId} was not opened:`, error)
    const isGone = (error as { type?: string }).type === ErrorTypes.UNSUPPORTED_REST_REQUEST
    const text = localize(
      isGone ? 'Compilation.noLongerShared.message' : 'Compilation.initCompilations.errorMessage',
    )
    await store.dispatch('ManagePopupStore/openErrorToaster', { text })
  }
}

/** What somebody has shared becomes a compilation of the reader's own; a guest has none and is asked to sign in. */
export async function openSharedCompilation(store: AppStore, router: Router, shareId: string): Promise<void> {
  const open = (): Promise<void> => takeAndOpen(store, router, shareId)
  if (store.getters['UserStore/isLoggedIn']) return open()
  await store.dispatch('ManagePopupStore/openPopup', {
    name: PopupNames.CONNECT,
    popupContext: {
      needRouteChange: false,
      loginCallback: () => void open(),
      // Who signs in at a provider comes with the link once more.
      returnUrl: new URL(`#/?uri=${encodeURIComponent(`/${shareId}/`)}`, location.href).href,
    },
  })
}
