import { expect, test, vi } from 'vitest'
import { h } from 'vue'
import AddToCompilationPopup from '@/compilations/popups/AddToCompilationPopup.vue'
import { ManagePopupStore } from '@/controls/popups/ManagePopupStore'
import { createStoreForTest } from '@/core/createStoreForTest'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'
import { mountForTest } from '@/layouts/mountForTest'

vi.mock('@/compilations/list/CompilationsView.vue', () => ({
  default: {
    emits: ['compilationsViewEvent'],
    setup: (_props: object, { emit }: { emit: (...event: unknown[]) => void }) => {
      const choose = () => emit('compilationsViewEvent', { data: { compilation: { id: 'c' } } })
      return () => h('button', { id: 'compilation', onClick: choose })
    },
  },
}))

test.each([
  ['was added', true, ['openSwitchCompilationToaster']],
  ['could not be added', false, ['openErrorToaster']],
])(
  'after a double click on a compilation, one message says that the text %s',
  async (_title, isAdded, expected) => {
    const messages: string[] = []
    const adding = PromiseUtils.createDeferred()
    const appendSelectionHandler = vi.fn(() => adding.promise)
    const store = createStoreForTest({
      CompilationsStore: { actions: { appendSelectionHandler } },
      ManagePopupStore: {
        ...ManagePopupStore,
        actions: {
          ...ManagePopupStore.actions,
          openErrorToaster: async () => void messages.push('openErrorToaster'),
          openSwitchCompilationToaster: async () => void messages.push('openSwitchCompilationToaster'),
        },
      },
      MediaDetectorStore: { getters: { mediaSize: () => ({ narrow: false }) as never } },
      OpenParameterStore: { getters: { getPublicationId: () => 'b' } },
    })
    const popupContext = { data: { selection: { type: 'Selection' } } }
    await mountForTest(AddToCompilationPopup, { store, props: { popupContext } })
    const find = () => document.querySelector<HTMLElement>('#compilation')
    await expect.poll(find).not.toBeNull()
    find()?.click()
    find()?.click()
    await expect.poll(() => appendSelectionHandler).toHaveBeenCalled()
    expect(messages).toEqual([])
    if (isAdded) adding.resolve()
    else adding.reject(new Error('Refused'))
    await expect.poll(() => messages).toEqual(expected)
    expect(appendSelectionHandler).toHaveBeenCalledOnce()
  },
)
