import { onBeforeUnmount, onMounted, type Ref } from 'vue'
import { ReaderLayoutConstants } from '@/core/constants/reader/ReaderLayoutConstants'
import { useAppStore } from '@/core/readerStore'
import { isInFormField } from '@/core/utilities/isInFormField'
import { copySelection } from '@/reader/selection/menu/copySelection'
import type { SelectionCommands } from '@/reader/selection/useTextSelection'

/**
 * Returns a handler for the keyboard shortcut that copies. The handler copies the selected text with its source. If
 * nothing is selected, the browser copies as usual.
 */
export function useSelectionCopy(root: Readonly<Ref<HTMLElement | null>>, selection: SelectionCommands) {
  const store = useAppStore()
  const { getters } = store

  async function handleCopyShortcut(event: KeyboardEvent): Promise<void> {
    const locator = getters['MaterialsStore/getSelectedLocator']
    // The store still contains the range after the text was deselected.
    const isTextSelected = root.value?.querySelector(`.${ReaderLayoutConstants.SELECTIONS_CLASS}`)
    if (!locator || !isTextSelected) return
    event.preventDefault()
    const bookId = getters['OpenParameterStore/getPublicationId']
    if (!(await copySelection(store, { locator, bookId }))) {
      await store.dispatch('ManagePopupStore/openErrorToaster', {})
    }
    selection.removeFinishedSelectionAndMenu()
  }

  /** Clears the selection after the browser has copied, unless the text was in a form field. */
  function handleCopyEvent(event: ClipboardEvent): void {
    if (!isInFormField(event)) selection.removeFinishedSelectionAndMenu()
  }

  onMounted(() => document.addEventListener('copy', handleCopyEvent))
  onBeforeUnmount(() => document.removeEventListener('copy', handleCopyEvent))
  return handleCopyShortcut
}
