import { expect, test } from 'vitest'
import { effectScope } from 'vue'
import { createMemoryHistory, createRouter } from 'vue-router'
import { runConfirmedTask, type ConfirmTask } from '@/controls/popups/confirmTasks'
import { ManagePopupStore } from '@/controls/popups/ManagePopupStore'
import { protectUnsavedText } from '@/controls/popups/unsavedText'
import { createStoreForTest } from '@/core/createStoreForTest'
import { askBeforeLeaving } from '@/start/middleware/askBeforeLeaving'

test.each([
  ['the page itself', { isPage: true }],
  ['a popup', {}],
  ['an editor that stores drafts', { isDraftSaved: true }],
])('the user is asked before they lose unsaved text in %s', async (_title, options) => {
  const store = createStoreForTest({ ManagePopupStore })
  const component = { render: () => null }
  const router = createRouter({ history: createMemoryHistory(), routes: [{ path: '/:page', component }] })
  askBeforeLeaving(router, store)
  await router.push('/one')
  const editor = effectScope()
  editor.run(() => protectUnsavedText(() => true, options))
  const isQuestionOpen = () => store.getters['ManagePopupStore/isPopupOpened']('ConfirmPopup')
  const closeQuestion = () => store.dispatch('ManagePopupStore/closePopup', { name: 'ConfirmPopup' })

  const canceledNavigation = router.push('/two')
  await expect.poll(isQuestionOpen).toBe(true)
  await closeQuestion()
  await canceledNavigation
  expect(router.currentRoute.value.path).toBe('/one')

  const confirmedNavigation = router.push('/three')
  await expect.poll(isQuestionOpen).toBe(true)
  runConfirmedTask(store, store.getters['ManagePopupStore/getPopupContext']('ConfirmPopup') as ConfirmTask)
  await closeQuestion()
  await confirmedNavigation
  expect(router.currentRoute.value.path).toBe('/three')
  editor.stop()
})
