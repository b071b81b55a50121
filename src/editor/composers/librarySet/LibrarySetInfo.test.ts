import { expect, test, vi } from 'vitest'
import { wouldReloadLoseText } from '@/controls/popups/unsavedText'
import { createStoreForTest } from '@/core/createStoreForTest'
import LibrarySetInfo from '@/editor/composers/librarySet/LibrarySetInfo.vue'
import { createLibrarySetView } from '@/editor/composers/librarySet/LibrarySetView'
import { LibrarySetViewStore } from '@/editor/composers/librarySet/LibrarySetViewStore'
import { mountForTest } from '@/layouts/mountForTest'

test('the browser warns before it leaves a library set until its latest changes are saved', async () => {
  const persistLibrarySet = vi.fn()
  const finishLoader = vi.fn()
  const openSystemExceptionToaster = vi.fn()
  const store = createStoreForTest({
    LibrarySetViewStore,
    LibraryStore: { actions: { persistLibrarySet } },
    ManagePopupStore: {
      actions: { startLoader: async () => undefined, finishLoader, openSystemExceptionToaster },
    },
  })
  const rename = (name: string): void =>
    store.commit('LibrarySetViewStore/updateLibrarySetInfo', {
      librarySetInfo: { name, description: 'Short' },
    })
  const clickSave = (): void =>
    document.querySelector<HTMLElement>('.persist-buttons button:last-child')?.click()
  const openSet = createLibrarySetView({ id: 's', name: 'Evenings', description: 'Short' })
  store.commit('LibrarySetViewStore/setLibrarySetView', openSet)
  await mountForTest(LibrarySetInfo, { store, props: { setId: 's' } })
  expect(wouldReloadLoseText()).toBe(false)

  rename('Nights')
  persistLibrarySet.mockRejectedValueOnce(new Error('offline'))
  clickSave()
  await expect.poll(() => openSystemExceptionToaster).toHaveBeenCalledOnce()
  expect(wouldReloadLoseText()).toBe(true)

  persistLibrarySet.mockImplementationOnce(async () => rename('Mornings'))
  clickSave()
  await expect.poll(() => finishLoader).toHaveBeenCalledTimes(2)
  expect(wouldReloadLoseText()).toBe(true)

  clickSave()
  await expect.poll(wouldReloadLoseText).toBe(false)
})
