import { expect, test, vi } from 'vitest'
import { createMemoryHistory, createRouter } from 'vue-router'
import { createStoreForTest } from '@/core/createStoreForTest'
import { OpenParameterStore } from '@/reader/opening/OpenParameterStore'
import { PublicationNavigateLogicService } from '@/reader/opening/PublicationNavigateLogicService'
import { createOpenParameters } from '@/reader/opening/PublicationOpenParameters'
import { PublicationStore } from '@/reader/publication/PublicationStore'

const { openPublication } = PublicationNavigateLogicService

function openReader(appState: string) {
  const build = vi.fn(async () => undefined)
  const openParams = createOpenParameters({ publicationId: 'book', slug: 'a-book', paraId: 'para_5' })
  const store = createStoreForTest({
    ContextStore: { getters: { appState: () => appState } },
    LibraryStore: { getters: { getPublicationById: () => () => null } },
    OpenParameterStore: {
      ...OpenParameterStore,
      state: () => ({ ...OpenParameterStore.state(), openParams }),
      actions: { ...OpenParameterStore.actions, buildOpenParameters: build },
    },
    PublicationStore,
  })
  const routes = [{ path: '/:slug?/', name: 'slug', component: { render: () => null } }]
  const router = createRouter({ history: createMemoryHistory(), routes })
  return { store, router, build, push: vi.spyOn(router, 'push') }
}

test.each([
  ['slug', { publicationId: 'book', paragraphId: 'para_9' }, 'in place'],
  ['slug', { paragraphId: 'para_9' }, 'in place'],
  ['slug', { slug: 'other' }, 'by navigation'],
  ['library', { publicationId: 'book' }, 'by navigation'],
  ['library', { paragraphId: 'para_9' }, 'not at all'],
])('on page "%s" %o opens %s', async (page, request, way) => {
  const { store, router, push, build } = openReader(page)
  await openPublication(store, router, request)
  expect([build.mock.calls.length, push.mock.calls.length]).toEqual(
    { 'in place': [1, 0], 'by navigation': [0, 1], 'not at all': [0, 0] }[way],
  )
})

test.each([
  [{ reopen: true }, 'OpenParameterStore/getReloadRequest' as const],
  [{ openSamePara: true, paragraphId: 'para_5' }, 'OpenParameterStore/getPlaceRequest' as const],
])('%o is asked for anew, though nothing else changes', async (request, key) => {
  const { store, router } = openReader('slug')
  const before = store.getters[key]
  await openPublication(store, router, request)
  expect(store.getters[key]).not.toBe(before)
  expect(store.getters['OpenParameterStore/getParaId']).toBe('para_5')
  expect(store.getters['OpenParameterStore/getPublicationId']).toBe('book')
})

test('a reload finds the place of a search hit again, without marks that no bar would take away', async () => {
  const { store, router, push } = openReader('search')
  const place = { slug: 'other', paragraphId: 'para_9' }
  await openPublication(store, router, { ...place, highlight: { stems: ['chair'] }, searchNavigation: true })
  const [{ state }] = push.mock.lastCall as [{ state: { openParameters: string } }]
  expect(JSON.parse(state.openParameters)).toEqual(place)
})
