import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { effectScope } from 'vue'
import CompilationEditToolbar from '@/compilations/editing/CompilationEditToolbar.vue'
import { protectUnsavedText } from '@/controls/popups/unsavedText'
import { createStoreForTest } from '@/core/createStoreForTest'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'
import { mountForTest } from '@/layouts/mountForTest'

/** Opens the toolbar and clicks "Save". `finishSaving` ends the request. */
async function startSaving() {
  const saving = PromiseUtils.createDeferred<void>()
  const saveMetaData = vi.fn(() => saving.promise)
  const setIsEditMode = vi.fn()
  const store = createStoreForTest({
    CompilationsStore: {
      getters: {
        getEditMeta: () => null,
        isCurrentCompilationEmpty: () => false,
        isEdited: () => false,
      },
      mutations: { setIsEditMode: (_state: object, isEditMode: boolean) => setIsEditMode(isEditMode) },
    },
    ContextStore: { getters: { isOnline: () => true } },
    PlaybackStore: { mutations: { setCurrentParaId: () => undefined } },
    PublicationStore: { actions: { saveMetaData } },
  })
  const { unmount } = await mountForTest(CompilationEditToolbar, { store, props: { compilationId: 'c' } })
  await page.getByRole('button', { name: 'Save' }).click()
  await expect.poll(() => saveMetaData).toHaveBeenCalled()
  async function finishSaving(): Promise<void> {
    saving.resolve()
    await PromiseUtils.wait(0)
  }
  return { setIsEditMode, unmount, finishSaving }
}

test.each([
  ['ends edit mode', false],
  ['does not end edit mode while the user is writing the title of a section', true],
])('saving a compilation %s', async (_title, isWriting) => {
  const { setIsEditMode, finishSaving } = await startSaving()
  const section = effectScope()
  section.run(() => protectUnsavedText(() => isWriting))
  expect(setIsEditMode).not.toHaveBeenCalled()
  await finishSaving()
  section.stop()
  expect(setIsEditMode).toHaveBeenLastCalledWith(isWriting)
})

test('leaving a compilation while it is being saved ends its edit mode, but not that of the next one', async () => {
  const { setIsEditMode, unmount, finishSaving } = await startSaving()
  unmount()
  expect(setIsEditMode).toHaveBeenCalledExactlyOnceWith(false)
  await finishSaving()
  expect(setIsEditMode).toHaveBeenCalledOnce()
})
