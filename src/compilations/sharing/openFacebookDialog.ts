import type { SocialSharingContext } from '@/compilations/sharing/SocialSharingContext'
import { createFacebookUrl, type SharedText } from '@/compilations/sharing/shareUrls'
import { CoverSizes, coverPixels } from '@/core/constants/files/CoverSizes'
import type { AppStore } from '@/core/store'
import { desktopShell } from '@/platform/shells/desktopShell'
import { ElectronBridge } from '@/platform/shells/ElectronBridge'
import { phoneShell } from '@/platform/shells/phoneShell'

/** In px. */
const DIALOG_SIZE = { width: 500, height: 500 }

/** Returns "" if the book has no cover. */
function getCoverUrl({ getters }: AppStore, bookId = ''): string {
  const covers = getters['LibraryStore/getPublicationById'](bookId)?.cover
  const file = covers?.[`cover_${coverPixels[CoverSizes.MEDIUM]}.webp`]
  return file ? new URL(`files/${bookId}/${file}`, getters['ContextStore/getServerUrl']).href : ''
}

/**
 * Opens Facebook's sharing dialog. After sharing, it shows the page `closeURL`: the desktop and phone applications then
 * close the dialog, and in a browser it closes itself.
 */
export function openFacebookDialog(
  store: AppStore,
  { bookId, linkToShare }: SocialSharingContext,
  { link, text }: SharedText,
): void {
  const { getters } = store
  const settings = getters['ContextStore/getSocialSharingConfig'].facebook
  if (!settings?.dialogHref) throw new Error('The configuration contains no Facebook dialog')
  // `linkToShare` is set if the user shares a link instead of a book or text. Then there is no cover or quote.
  const shared = linkToShare
    ? { link: linkToShare, text: '', imageUrl: '' }
    : { link, text, imageUrl: getCoverUrl(store, bookId) }
  const isMobile = getters['ContextStore/isDevice'] || getters['ContextStore/isDeviceBrowser']
  const url = createFacebookUrl(settings, shared, isMobile)

  if (desktopShell.isPresent()) {
    const isNarrow = getters['MediaDetectorStore/mediaSize'].narrow
    const size = isNarrow ? { width: innerWidth - 10, height: innerHeight / 2 } : DIALOG_SIZE
    const dialog = ElectronBridge.openExternalPopup(url, size)
    if (!dialog) return
    ElectronBridge.attachRedirectListener(dialog, (newUrl) => {
      if (newUrl === settings.closeURL) dialog.close()
    })
  } else if (!phoneShell.openPageAndCloseAt(url, settings.closeURL)) {
    window.open(url, 'shareDialog', 'location=no')
  }
}
