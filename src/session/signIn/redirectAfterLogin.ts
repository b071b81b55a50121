import { safeLink } from '@/core/SafeMarkup'
import { LocalStorageJson } from '@/core/storage/LocalStorageJson'
import type { AppStore, ReadStore } from '@/core/store'

const KEY = 'redirectAfterLogin'

/** Returns undefined if the URL does not belong to one of our own clients. */
const findSafeUrl = ({ getters }: ReadStore, url: string): string | undefined => {
  const clients = [
    getters['ContextStore/getClientReaderUrl'],
    getters['ContextStore/getClientEditorUrl'],
    getters['ContextStore/getClientBlogUrl'],
    getters['ContextStore/getClientCoursesUrl'],
  ]
  return safeLink(url, clients.filter(Boolean))
}

/** The URL that opens after signing in. It comes from the link with which the user was invited. */
export const redirectAfterLogin = {
  saveUrl(store: ReadStore, url: string): void {
    const safeUrl = findSafeUrl(store, url)
    if (safeUrl) LocalStorageJson.set(KEY, safeUrl)
    else localStorage.removeItem(KEY)
  },
  async openUrl(store: AppStore): Promise<void> {
    const url = LocalStorageJson.get<string>(KEY)
    if (!url) return
    localStorage.removeItem(KEY)
    const safeUrl = findSafeUrl(store, url)
    if (safeUrl) await store.dispatch('ContextStore/openUrl', { url: safeUrl, openTarget: '_self' })
  },
}
