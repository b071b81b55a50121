import { expect, test } from 'vitest'
import { RouteNames } from '@/core/constants/navigation/RouteNames'
import { createStoreForTest } from '@/core/createStoreForTest'
import { mountForTest } from '@/layouts/mountForTest'
import BackToLibraryControl from './BackToLibraryControl.vue'

test.each([
  ['en', '/library'],
  ['de', '/library_de'],
])('in a new tab, the button opens the library in the current language (%s)', async (language, path) => {
  const store = createStoreForTest({
    ContextStore: { getters: { currentLanguageGetter: () => language } },
  })
  const paths = { [RouteNames.MANAGE_PUBLICATION_LANGUAGE]: '/library_:pathMatch' }
  const { element } = await mountForTest(BackToLibraryControl, { store, paths })
  expect(element.querySelector('a')?.getAttribute('href')).toBe(path)
})
