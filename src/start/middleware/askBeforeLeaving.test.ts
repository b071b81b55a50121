import { expect, test } from 'vitest'
import { effectScope } from 'vue'
import { createMemoryHistory, createRouter } from 'vue-router'
import { runConfirmedTask } from '@/controls/popups/confirmTasks'
import { ManagePopupStore } from '@/controls/popups/ManagePopupStore'
import { protectUnsavedText } from '@/controls/popups/unsavedText'
import { createStoreForTest } from '@/core/createStoreForTest'
import { askBeforeLeaving } from '@/start/middleware/askBeforeLeaving'

test.each([
  ['the page itself', { isPage: true }],
  ['a popup', {}],
  ['an editor whose text outlives a reload', { isDraftSaved: true }],
])('whoever has typed into %s is asked before he loses it', async (_, options) => {
  const store = createStoreForTest({ ManagePopupStore })
  const component = { render: () => null }
  const router = createRouter({ history: createMemoryHistory(), routes: [{ path: '/:page', component }] })
  askBeforeLeaving(router, store)
  await router.push('/one')
  const editor = effectScope()
  editor.run(() => protectUnsavedText(() => true, options))
  const isAsking = () => store.getters['ManagePopupStore/isPopupOpened']('ConfirmPopup')
  const answer = () => store.dispatch('ManagePopupStore/closePopup', { name: 'ConfirmPopup' })

  const leaving = router.push('/two')
  await expect.poll(isAsking).toBe(true)
  await answer()
  await leaving
  expect(router.currentRoute.value.path).toBe('/one')

  const leavingAgain = router.push('/three')
  await expect.poll(isAsking).toBe(true)
  runConfirmedTask(store, { type: 'leavePage', data: undefined })
  await answer()
  await leavingAgain
  expect(router.currentRoute.value.path).toBe('/three')
  editor.stop()
})
