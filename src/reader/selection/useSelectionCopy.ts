import { onBeforeUnmount, onMounted, type Ref } from 'vue'
import { ReaderLayoutConstants } from '@/core/constants/reader/ReaderLayoutConstants'
import { useAppStore } from '@/core/readerStore'
import { isInFormField } from '@/core/utilities/isInFormField'
import { copySelection } from '@/reader/selection/menu/copySelection'
import type { SelectionCommands } from '@/reader/selection/useTextSelection'

/** Copies painted words with their source; without any the browser copies as ever. */
export function useSelectionCopy(root: Readonly<Ref<HTMLElement | null>>, selection: SelectionCommands) {
  const store = useAppStore()
  const { getters } = store

  async function copy(event: KeyboardEvent): Promise<void> {
    const locator = getters['MaterialsStore/getSelectedLocator']
    if (!locator || !root.value?.querySelector(`.${ReaderLayoutConstants.SELECTIONS_CLASS}`)) return
    event.preventDefault()
    const bookId = getters['OpenParameterStore/getPublicationId']
    if (!(await copySelection(store, { locator, bookId }))) {
      await store.dispatch('ManagePopupStore/openErrorToaster', {})
    }
    selection.resetSelectionAndHideMenu()
  }

  function leaveCopied(event: ClipboardEvent): void {
    if (!isInFormField(event)) selection.resetSelectionAndHideMenu()
  }

  onMounted(() => document.addEventListener('copy', leaveCopied))
  onBeforeUnmount(() => document.removeEventListener('copy', leaveCopied))
  return copy
}
