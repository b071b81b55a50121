import { expect, test, vi } from 'vitest'
import { createMemoryHistory, createRouter } from 'vue-router'
import { createStoreForTest } from '@/core/createStoreForTest'
import { OpenParameterStore } from '@/reader/opening/OpenParameterStore'
import { PublicationNavigateLogicService } from '@/reader/opening/PublicationNavigateLogicService'
import { createOpenParameters } from '@/reader/opening/PublicationOpenParameters'
import { PublicationStore } from '@/reader/publication/PublicationStore'

const { openPublication } = PublicationNavigateLogicService

function openReader(appState: string) {
  const buildOpenParameters = vi.fn(async () => undefined)
  const openParams = createOpenParameters({ publicationId: 'book', slug: 'a-book', paraId: 'para_5' })
  const store = createStoreForTest({
    ContextStore: { getters: { appState: () => appState } },
    LibraryStore: { getters: { getPublicationById: () => () => null } },
    OpenParameterStore: {
      ...OpenParameterStore,
      state: () => ({ ...OpenParameterStore.state(), openParams }),
      actions: { ...OpenParameterStore.actions, buildOpenParameters },
    },
    PublicationStore,
  })
  const routes = [{ path: '/:slug?/', name: 'slug', component: { render: () => null } }]
  const router = createRouter({ history: createMemoryHistory(), routes })
  return { store, router, buildOpenParameters, push: vi.spyOn(router, 'push') }
}

test.each([
  ['reader', { publicationId: 'book', paragraphId: 'para_9' }, 'in place'],
  ['reader', { paragraphId: 'para_9' }, 'in place'],
  ['reader', { slug: 'other' }, 'by navigation'],
  ['library', { publicationId: 'book' }, 'by navigation'],
  ['library', { paragraphId: 'para_9' }, 'not at all'],
])('in the %s, openPublication with %o opens the publication %s', async (page, request, method) => {
  const { store, router, push, buildOpenParameters } = openReader(page === 'reader' ? 'slug' : page)
  await openPublication(store, router, request)
  expect([buildOpenParameters.mock.calls.length, push.mock.calls.length]).toEqual(
    { 'in place': [1, 0], 'by navigation': [0, 1], 'not at all': [0, 0] }[method],
  )
})

test.each([
  [{ reopen: true }, 'OpenParameterStore/getReloadRequest' as const],
  [{ openSamePara: true, paragraphId: 'para_5' }, 'OpenParameterStore/getPlaceRequest' as const],
])(
  'openPublication with %o sends the reader a new request, even if the open parameters stay the same',
  async (request, key) => {
    const { store, router } = openReader('slug')
    const before = store.getters[key]
    await openPublication(store, router, request)
    expect(store.getters[key]).not.toBe(before)
    expect(store.getters['OpenParameterStore/getParaId']).toBe('para_5')
    expect(store.getters['OpenParameterStore/getPublicationId']).toBe('book')
  },
)

test('the browser history keeps the position of a search result, but not its highlight', async () => {
  const { store, router, push } = openReader('search')
  const position = { slug: 'other', paragraphId: 'para_9' }
  await openPublication(store, router, {
    ...position,
    highlight: { stems: ['chair'] },
    searchNavigation: true,
  })
  const [{ state }] = push.mock.lastCall as [{ state: { openParameters: string } }]
  expect(JSON.parse(state.openParameters)).toEqual(position)
})
