import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { ref } from 'vue'
import CompilationsView from '@/compilations/list/CompilationsView.vue'
import { createStoreForTest } from '@/core/createStoreForTest'
import { mountForTest } from '@/layouts/mountForTest'
import { LibrarySearcher } from '@/library/catalogue/LibrarySearcher'

// The real filter needs the whole catalogue.
vi.mock('@/library/filter/LibraryFilter.vue', async () => {
  const { defineComponent } = await import('vue')
  const filter = defineComponent({
    emits: ['change'],
    setup(_props, { emit, expose }) {
      expose({ triggerInput: () => emit('change', new LibrarySearcher({ state: 'compilations' })) })
      return () => null
    },
  })
  return { default: filter }
})

test('an empty list is loaded again when failed requests are repeated', async () => {
  const retryRound = ref(1)
  const initCompilations = vi.fn(async () => undefined)
  const store = createStoreForTest({
    CompilationsStore: { actions: { initCompilations } },
    ContextStore: {
      getters: { getRetryRound: () => retryRound.value, getPreviousNotBookRoute: () => null },
    },
    LibraryStore: {
      getters: {
        searchPublications: () => () => [],
        getCompilationCoversList: () => [{ fileName: 'sea.webp', relativePath: 'sea.webp' }],
      },
    },
    UserStore: { getters: { getSessionId: () => 'guest', isGuestUser: () => true } },
  })
  await mountForTest(CompilationsView, { store })
  await expect.element(page.getByText('Compilation list is empty')).toBeVisible()
  retryRound.value += 1
  await expect.poll(() => initCompilations).toHaveBeenCalledTimes(2)
})
