import { getLogger } from '@/core/logging/Logger'
import { localize } from '@/i18n/LocalizationService'
import { copySelection } from '@/reader/selection/menu/copySelection'
import type { MenuActionContext } from '@/reader/selection/menu/MenuActionContext'

const logger = getLogger('BlogQuoteControl')

/** Shows a message after text was copied. Throws if copying has failed. */
async function confirmCopy({ store }: MenuActionContext, isCopied: boolean, message: string): Promise<void> {
  if (!isCopied) throw new Error('The text was not copied')
  const text = localize(message)
  await store.dispatch('ManagePopupStore/openSuccessToaster', { text })
}

export async function copyTextAndConfirm(context: MenuActionContext): Promise<void> {
  const { store, locator, bookId } = context
  await confirmCopy(context, await copySelection(store, { locator, bookId }), 'CopyText.toaster.message')
}

export async function copyBlogQuoteAndConfirm(context: MenuActionContext): Promise<void> {
  const { store, locator, bookId } = context
  const isCopied = await store.dispatch('TextCopyStore/copyBlogQuote', { locator, bookId })
  await confirmCopy(context, isCopied, 'BlogQuote.toaster.message')
}

/** Loads the word times of the selected text. A blog quote contains them. */
export async function preloadWordTimes({ store, bookId, locator }: MenuActionContext): Promise<void> {
  const { getters } = store
  const paraIds = getters['BookStore/getParaIdFromStartToEnd'](
    locator.startLocator.prefixedParagraphId,
    locator.endLocator.prefixedParagraphId,
  )
  const firstNarratedId = paraIds.find((id) => getters['PublicationStore/isElementVoiced'](bookId, id))
  if (!firstNarratedId) return
  try {
    const preload = { bookId, paraId: firstNarratedId, preloadCount: paraIds.length }
    await store.dispatch('PlaybackStore/preloadAlignment', preload)
  } catch (error) {
    logger.error(`get error on copy to blog error: ${error}`)
  }
}
