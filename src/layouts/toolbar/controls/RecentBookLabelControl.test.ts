/*
 * Mounts the label with a route that has a `slug` parameter and compares its text before and after
 * a navigation. The store never changes in between, so only the route can cause the difference.
 */
import { expect, test } from 'vitest'
import { createStoreForTest } from '@/core/createStoreForTest'
import { mountForTest } from '@/layouts/mountForTest'
import RecentBookLabelControl from '@/layouts/toolbar/controls/RecentBookLabelControl.vue'

test('the toolbar shows the name of the open book, even if another one was opened later in another tab', async () => {
  const chair = { id: 'chair', type: 'Book', name: 'The Tall Chair', author: 'Linnet Arkwell' }
  const lastItem = { publicationType: 'StudyClass', id: '', studyClassId: '', name: 'Half a Map' } as const
  const store = createStoreForTest({
    LibraryStore: {
      getters: {
        // Every slug except that of the chair book finds nothing, which leaves the recent item as
        // the only source of a name. That item has no author, so its label has no comma.
        getPublicationBySlugWithFallbackById: () => (slug) =>
          slug === 'the-tall-chair' ? (chair as never) : null,
      },
    },
    ManagePopupStore: { getters: { isPopupOpened: () => () => false } },
    RecentBookStore: {
      getters: { getLastRecentBookItem: () => ({ ...lastItem, teachers: [], lastReadingTime: 0 }) },
    },
  })
  const { element, router } = await mountForTest(RecentBookLabelControl, {
    store,
    paths: { slug: '/:slug/' },
  })
  const getLabel = () => element.textContent?.trim()
  expect(getLabel()).toBe('Half a Map')
  await router.push('/the-tall-chair/')
  expect(getLabel()).toBe('The Tall Chair, Linnet Arkwell')
})
