import type { SocialSharingContext } from '@/compilations/sharing/SocialSharingContext'
import { createFacebookDialog, type SharedText } from '@/compilations/sharing/shareTargets'
import { CoverSizes, coverPixels } from '@/core/constants/files/CoverSizes'
import type { AppStore } from '@/core/store'
import { desktopShell } from '@/platform/shells/desktopShell'
import { ElectronBridge } from '@/platform/shells/ElectronBridge'
import { phoneShell } from '@/platform/shells/phoneShell'

const SIZE = { width: 500, height: 500 }

function getCoverAddress({ getters }: AppStore, bookId = ''): string {
  const covers = getters['LibraryStore/getPublicationById'](bookId)?.cover
  const file = covers?.[`cover_${coverPixels[CoverSizes.MEDIUM]}.webp`]
  return file ? new URL(`files/${bookId}/${file}`, getters['ContextStore/getServerUrl']).href : ''
}

/** The shells close it once it is done; a browser's window closes itself. */
export function openFacebookDialog(
  store: AppStore,
  { bookId, linkToShare }: SocialSharingContext,
  { link, text }: SharedText,
): void {
  const { getters } = store
  const settings = getters['ContextStore/getSocialSharingConfig'].facebook
  if (!settings?.dialogHref) throw new Error('The deployment names no dialog')
  const shared = linkToShare
    ? { link: linkToShare, text: '', picture: '' }
    : { link, text, picture: getCoverAddress(store, bookId) }
  const isMobile = getters['ContextStore/isDevice'] || getters['ContextStore/isDeviceBrowser']
  const address = createFacebookDialog(settings, shared, isMobile)

  if (desktopShell.isPresent()) {
    const isNarrow = getters['MediaDetectorStore/mediaSize'].narrow
    const size = isNarrow ? { width: innerWidth - 10, height: innerHeight / 2 } : SIZE
    const dialog = ElectronBridge.openExternalPopup(address, size)
    if (!dialog) return
    ElectronBridge.attachRedirectListener(dialog, (next) => {
      if (next === settings.closeURL) dialog.close()
    })
  } else if (!phoneShell.openPageUntil(address, settings.closeURL)) {
    window.open(address, 'shareDialog', 'location=no')
  }
}
