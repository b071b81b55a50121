import { localize } from '@/i18n/LocalizationService'
import type { MenuActionContext } from '@/reader/selection/menu/MenuActionContext'

/**
 * Adds a bookmark to a paragraph, which can have only one. An older bookmark is deleted after the new one has been
 * saved.
 */
export async function addBookmark({ store, bookId, locator }: MenuActionContext): Promise<void> {
  const { getters } = store
  const paraId = locator.startLocator.prefixedParagraphId
  const oldBookmarks = getters['BookmarkStore/getBookmarksByBlockId']({ bookId, paraId })
  const { ok } = await store.dispatch('BookmarkStore/addBookmarkByLocator', { locator })
  if (!ok) {
    const text = localize('CreateBookmark.toaster.error.message')
    await store.dispatch('ManagePopupStore/openToaster', { text, toasterClose: false })
    return
  }
  for (const bookmark of oldBookmarks) {
    await store.dispatch('BookmarkStore/deleteBookmark', { bookmark, bookId })
  }
  const text = localize('CreateBookmark.toaster.message')
  const toasterIcon = 'ico-bookmark'
  await store.dispatch('ManagePopupStore/openToaster', { text, toasterIcon, toasterClose: false })
}
