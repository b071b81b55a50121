import { expect, test } from 'vitest'
import { createStoreForTest } from '@/core/createStoreForTest'
import {
  createAppStore,
  registerStoreModule,
  registerReaderModules,
  runStoreHooks,
  type ActionStore,
  type ReadStore,
  type StoreModule,
} from '@/core/store'

interface State {
  words: string[]
}

const WordsStore = {
  state: (): State => ({ words: [] }),
  getters: {
    count: (state: State): number => state.words.length,
    isLong: (_state: State, store: ReadStore<'WordsStore'>): boolean => store.getters['WordsStore/count'] > 1,
  },
  mutations: {
    add(state: State, word: string): void {
      state.words.push(word)
    },
  },
  actions: {
    async add(store: ActionStore<State, 'WordsStore'>, word: string): Promise<number> {
      store.commit('WordsStore/add', word)
      return store.state.words.length
    },
  },
}

declare module '@/core/store' {
  interface LateStoreModules {
    WordsStore: typeof WordsStore
  }
}

test('keys start with the module name, and an action and a mutation can have the same key', async () => {
  const store = createStoreForTest({ WordsStore })
  const dispatched: string[] = []
  store.subscribeAction({ before: ({ type }) => dispatched.push(type) })

  expect(await store.dispatch('WordsStore/add', 'once')).toBe(1)
  expect(await store.dispatch('WordsStore/add', 'upon')).toBe(2)

  expect(store.getters['WordsStore/isLong']).toBe(true)
  expect(dispatched).toEqual(['WordsStore/add', 'WordsStore/add'])
  // @ts-expect-error The getter is called "count".
  expect(store.getters['WordsStore/counts']).toBeUndefined()
})

test('a module keeps its state when it is registered again', () => {
  const store = createStoreForTest({})
  registerStoreModule(store, 'WordsStore', WordsStore)
  store.commit('WordsStore/add', 'once')
  registerStoreModule(store, 'WordsStore', WordsStore)
  expect(store.getters['WordsStore/count']).toBe(1)
})

test('store hooks run in the order of the modules, even if one fails, and modules that are added later get documents, too', async () => {
  const calls: string[] = []
  const module = (name: string): StoreModule => ({
    ...WordsStore,
    onDocuments: async (_store, { documents, isInitial }) => {
      await Promise.resolve()
      calls.push(`${name} ${documents.length} ${isInitial}`)
    },
    onSignOut: () => void calls.push(`${name} signed out`),
  })
  const failing = { ...WordsStore, onDocuments: () => Promise.reject(new Error('no database')) }
  const store = createAppStore({ first: module('first'), failing, second: module('second') })
  await runStoreHooks(store, 'onDocuments', {
    documents: [{ _id: 'note' }],
    areOthersOutdated: false,
    isInitial: false,
  })
  expect(calls.splice(0)).toEqual(['first 1 false', 'second 1 false'])

  registerStoreModule(store, 'WordsStore', module('page'))
  registerReaderModules(store, { reader: module('reader') })
  await expect.poll(() => calls.splice(0)).toEqual(['page 0 true', 'reader 0 true'])

  await runStoreHooks(store, 'onSignOut')
  expect(calls).toEqual(['first signed out', 'second signed out', 'reader signed out', 'page signed out'])
})
