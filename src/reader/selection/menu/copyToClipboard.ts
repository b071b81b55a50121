import { getLogger } from '@/core/logging/Logger'
import { localize } from '@/i18n/LocalizationService'
import { copySelection } from '@/reader/selection/menu/copySelection'
import type { MenuActionContext } from '@/reader/selection/menu/MenuActionContext'

const logger = getLogger('BlogQuoteControl')

/** Says so only when something is on the clipboard. */
async function tell({ store }: MenuActionContext, isCopied: boolean, message: string): Promise<void> {
  if (!isCopied) throw new Error('Nothing came on the clipboard')
  const text = localize(message)
  await store.dispatch('ManagePopupStore/openSuccessToaster', { text })
}

export async function copyTextAndConfirm(selection: MenuActionContext): Promise<void> {
  const { store, locator, bookId } = selection
  await tell(selection, await copySelection(store, { locator, bookId }), 'CopyText.toaster.message')
}

export async function copyBlogQuoteAndConfirm(selection: MenuActionContext): Promise<void> {
  const { store, locator, bookId } = selection
  const isCopied = await store.dispatch('TextCopyStore/copyBlogQuote', { locator, bookId })
  await tell(selection, isCopied, 'BlogQuote.toaster.message')
}

/** The times of the narration are at hand when the quote is made. */
export async function preloadWordTimes({ store, bookId, locator }: MenuActionContext): Promise<void> {
  const { getters } = store
  const paraIds = getters['BookStore/getParaIdFromStartToEnd'](
    locator.startLocator.prefixedParagraphId,
    locator.endLocator.prefixedParagraphId,
  )
  const paraId = paraIds.find((id) => getters['PublicationStore/isElementVoiced'](bookId, id))
  if (!paraId) return
  try {
    await store.dispatch('PlaybackStore/preloadAlignment', { bookId, paraId, preloadCount: paraIds.length })
  } catch (error) {
    logger.error(`get error on copy to blog error: ${error}`)
  }
}
