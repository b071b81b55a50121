import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import CompilationEditToolbar from '@/compilations/editing/CompilationEditToolbar.vue'
import { createStoreForTest } from '@/core/createStoreForTest'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'
import { mountForTest } from '@/layouts/mountForTest'

test.each([
  ['ends edit mode', false, 1],
  ['does not end the edit mode of the next compilation if the user has left this one', true, 0],
])('saving a compilation %s', async (_title, hasLeft, expectedCalls) => {
  const saving = PromiseUtils.createDeferred<void>()
  const saveMetaData = vi.fn(() => saving.promise)
  const setIsEditMode = vi.fn()
  const store = createStoreForTest({
    CompilationsStore: {
      getters: {
        getEditMeta: () => null,
        isCurrentCompilationEmpty: () => false,
        isEdited: () => true,
      },
      mutations: { setIsEditMode },
    },
    ContextStore: { getters: { isOnline: () => true } },
    PlaybackStore: { mutations: { setCurrentParaId: () => undefined } },
    PublicationStore: { actions: { saveMetaData } },
  })
  const { unmount } = await mountForTest(CompilationEditToolbar, { store, props: { compilationId: 'c' } })
  await page.getByRole('button', { name: 'Save' }).click()
  await expect.poll(() => saveMetaData).toHaveBeenCalled()
  if (hasLeft) unmount()
  saving.resolve()
  await PromiseUtils.wait(0)
  expect(setIsEditMode).toHaveBeenCalledTimes(expectedCalls)
})
