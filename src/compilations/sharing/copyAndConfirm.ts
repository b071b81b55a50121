import type { AppStore } from '@/core/store'
import { localize } from '@/i18n/LocalizationService'
import { ClipboardUtils } from '@/platform/ClipboardUtils'

export const showSuccess = ({ dispatch }: AppStore, text: string): Promise<unknown> =>
  dispatch('ManagePopupStore/openSuccessToaster', { text })

/** Copies a link, or a text with a link. Shows a message that says whether this has succeeded. */
export async function copyAndConfirm(
  store: AppStore,
  text: string,
  showConfirmation = showSuccess,
): Promise<void> {
  if (await ClipboardUtils.copyToClipboard(text)) {
    await showConfirmation(store, localize('MetaBlock.compilationShareToaster.copyToClipboard.label'))
  } else {
    await store.dispatch('ManagePopupStore/openErrorToaster', {
      text: localize('ShortenerPopup.error.message'),
    })
  }
}
