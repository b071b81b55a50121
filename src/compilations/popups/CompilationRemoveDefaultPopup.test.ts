import { expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import CompilationRemoveDefaultPopup from '@/compilations/popups/CompilationRemoveDefaultPopup.vue'
import { createStoreForTest } from '@/core/createStoreForTest'
import { mountForTest } from '@/layouts/mountForTest'

test('a compilation that could not be deleted stays in the list, and the user sees an error', async () => {
  const removePublication = vi.fn(async () => undefined)
  const openSystemExceptionToaster = vi.fn(async () => undefined)
  const store = createStoreForTest({
    CompilationsStore: { actions: { remove: () => Promise.reject(new Error('Refused')) } },
    ContextStore: { getters: { appModeGetter: () => 'reader' } },
    LibraryStore: { getters: { getPublicationById: () => () => null }, actions: { removePublication } },
    ManagePopupStore: { actions: { openSystemExceptionToaster } },
    MediaDetectorStore: { getters: { mediaSize: () => ({ narrow: false }) as never } },
    RecentBookStore: { actions: { removeRecentItem: async () => undefined } },
  })
  const popupContext = { compilation: { id: 'c', title: 'Sea' } }
  await mountForTest(CompilationRemoveDefaultPopup, { store, props: { popupContext } })
  await userEvent.click(page.getByRole('button', { name: 'Delete' }))
  await expect.poll(() => openSystemExceptionToaster).toHaveBeenCalledOnce()
  expect(removePublication).not.toHaveBeenCalled()
})
