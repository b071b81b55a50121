import { expect, test } from 'vitest'
import { createMemoryHistory, createRouter } from 'vue-router'
import { firstScreen } from '@/core/firstScreen'
import { setRootStore } from '@/core/rootStore'
import { createAppStore } from '@/core/store'
import { createAppService } from '@/start/stages/AppService'
import { stores } from '@/start/stores'
import { getTestServer } from '../../../sample/server/testing/getTestServer'

const server = getTestServer()
const page = { template: '<i />' }
const routes = [
  { path: '/', name: 'library', component: page },
  { path: '/about/', name: 'about', component: page },
]

test('after a sign-out, the catalogue is loaded and no data of the user is left', async () => {
  localStorage.clear()
  await server.startNewBackEnd()
  const store = createAppStore(stores)
  setRootStore(store)
  const router = createRouter({ history: createMemoryHistory(), routes })
  await router.push('/')
  await createAppService().init(store, router)
  firstScreen.resolve()
  const { getters } = store
  const getCategories = () => new Set(getters['LibraryStore/getLibrary'].map(({ category }) => category))

  // A user with an assessment result gets suggested books.
  const result = { level: 7, bookLevel: 4, masteryLevel: 4300, completed: true }
  const assessmentResults = [{ ...result, completedMandatoryQuestions: true, passedAt: Date.now() }]
  const ann = { name: 'Ann Reader', email: 'ann@x.example', assessmentResults }
  const session = await server.call('signIn', ann)
  const body = { ...session, isRegistered: true }
  await server.call('intercept', { url: 'session/oauth', response: { body } })
  await store.dispatch('UserStore/performOauthLogin', { loginInfo: { state: 'google' } })
  await expect.poll(getCategories).toContain('SuggestedBook')
  const readBookIds = getters['LibraryStore/getLibrary'].slice(0, 3).map(({ id }) => id)
  const items = readBookIds.map((id, index) => ({ type: 'Book' as const, id, lastReadingTime: index + 1 }))
  store.commit('RecentBookStore/fillRecentItems', items)
  expect(getCategories()).toContain('recent')
  await store.dispatch('UserStore/fillTempUserData')

  await store.dispatch('UserStore/logout')
  await expect.poll(getCategories).toContain('Novels')
  await expect.poll(() => router.currentRoute.value.name).toBe('about')
  expect(getCategories()).not.toContain('recent')
  expect(getCategories()).not.toContain('SuggestedBook')
  const remainingData = JSON.stringify([localStorage, getters['UserStore/getTempUserData']]) + document.cookie
  for (const text of ['Ann', session.runId, ...readBookIds]) expect(remainingData).not.toContain(text)
})
