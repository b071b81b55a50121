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

test('the guest after a reader finds the catalogue, and nothing of the reader', async () => {
  localStorage.clear()
  await server.startNewBackEnd()
  const store = createAppStore(stores)
  setRootStore(store)
  const router = createRouter({ history: createMemoryHistory(), routes })
  await router.push('/')
  await createAppService().init(store, router)
  firstScreen.resolve()
  const { getters } = store
  const categories = () => new Set(getters['LibraryStore/getLibrary'].map(({ category }) => category))

  // Books are suggested to whoever has taken the vocabulary test.
  const test = { level: 7, bookLevel: 4, masteryLevel: 4300, completed: true }
  const assessmentResults = [{ ...test, completedMandatoryQuestions: true, passedAt: Date.now() }]
  const ann = { name: 'Ann Reader', email: 'ann@x.example', assessmentResults }
  const session = await server.call('signIn', ann)
  const body = { ...session, isRegistered: true }
  await server.call('intercept', { url: 'session/oauth', response: { body } })
  await store.dispatch('UserStore/performOauthLogin', { loginInfo: { state: 'google' } })
  await expect.poll(categories).toContain('SuggestedBook')
  const read = getters['LibraryStore/getLibrary'].slice(0, 3).map(({ id }) => id)
  const items = read.map((id, index) => ({ type: 'Book' as const, id, lastReadingTime: index + 1 }))
  store.commit('RecentBookStore/fillRecentItems', items)
  expect(categories()).toContain('recent')
  await store.dispatch('UserStore/fillTempUserData')

  await store.dispatch('UserStore/logout')
  await expect.poll(categories).toContain('Novels')
  await expect.poll(() => router.currentRoute.value.name).toBe('about')
  expect(categories()).not.toContain('recent')
  expect(categories()).not.toContain('SuggestedBook')
  const left = JSON.stringify([localStorage, getters['UserStore/getTempUserData']]) + document.cookie
  for (const trace of ['Ann', session.runId, ...read]) expect(left).not.toContain(trace)
})
