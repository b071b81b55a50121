import { safeLink } from '@/core/SafeMarkup'
import { LocalStorageJson } from '@/core/storage/LocalStorageJson'
import type { AppStore, ReadStore } from '@/core/store'

const KEY = 'redirectAfterLogin'

/** Only to pages of our own. */
const checkAddress = ({ getters }: ReadStore, address: string): string | undefined => {
  const clients = [
    getters['ContextStore/getClientReaderUrl'],
    getters['ContextStore/getClientEditorUrl'],
    getters['ContextStore/getClientBlogUrl'],
    getters['ContextStore/getClientCoursesUrl'],
  ]
  return safeLink(address, clients.filter(Boolean))
}

/** Where an invitation leads who signs in. */
export const redirectAfterLogin = {
  saveUrl(store: ReadStore, address: string): void {
    const checked = checkAddress(store, address)
    if (checked) LocalStorageJson.set(KEY, checked)
    else localStorage.removeItem(KEY)
  },
  async openUrl(store: AppStore): Promise<void> {
    const address = LocalStorageJson.get<string>(KEY)
    if (!address) return
    localStorage.removeItem(KEY)
    const url = checkAddress(store, address)
    if (url) await store.dispatch('ContextStore/openUrl', { url, openTarget: '_self' })
  },
}
