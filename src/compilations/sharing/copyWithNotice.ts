import type { AppStore } from '@/core/store'
import { localize } from '@/i18n/LocalizationService'
import { ClipboardUtils } from '@/platform/ClipboardUtils'

export const showSuccess = ({ dispatch }: AppStore, text: string): Promise<unknown> =>
  dispatch('ManagePopupStore/openSuccessToaster', { text })

/** Copies a text with a link, and says whether that has worked. */
export async function copyWithNotice(store: AppStore, text: string, confirm = showSuccess): Promise<void> {
  if (await ClipboardUtils.copyToClipboard(text)) {
    await confirm(store, localize('MetaBlock.compilationShareToaster.copyToClipboard.label'))
  } else {
    await store.dispatch('ManagePopupStore/openErrorToaster', {
      text: localize('ShortenerPopup.error.message'),
    })
  }
}
