import { expect, test } from 'vitest'
import { createStoreForTest } from '@/core/createStoreForTest'
import {
  createAppStore,
  registerStoreModule,
  registerStoreModules,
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

test('keys carry the module name, and an action may share its name with a mutation', async () => {
  const store = createStoreForTest({ WordsStore })
  const seen: string[] = []
  store.subscribeAction({ before: ({ type }) => seen.push(type) })

  expect(await store.dispatch('WordsStore/add', 'once')).toBe(1)
  expect(await store.dispatch('WordsStore/add', 'upon')).toBe(2)

  expect(store.getters['WordsStore/isLong']).toBe(true)
  expect(seen).toEqual(['WordsStore/add', 'WordsStore/add'])
  // @ts-expect-error misspelt
  expect(store.getters['WordsStore/counts']).toBeUndefined()
})

test('a module registered twice keeps its state', () => {
  const store = createStoreForTest({})
  registerStoreModule(store, 'WordsStore', WordsStore)
  store.commit('WordsStore/add', 'once')
  registerStoreModule(store, 'WordsStore', WordsStore)
  expect(store.getters['WordsStore/count']).toBe(1)
})

test('modules take their turns in the order of the tables, past one that fails, late ones when they come', async () => {
  const turns: string[] = []
  const module = (name: string): StoreModule => ({
    ...WordsStore,
    onDocuments: async (_store, { documents, isInitial }) => {
      await Promise.resolve()
      turns.push(`${name} ${documents.length} ${isInitial}`)
    },
    onSignOut: () => void turns.push(`${name} empty`),
  })
  const failing = { ...WordsStore, onDocuments: () => Promise.reject(new Error('no database')) }
  const store = createAppStore({ first: module('first'), failing, second: module('second') })
  await runStoreHooks(store, 'onDocuments', { documents: [{ _id: 'note' }], isInitial: false })
  expect(turns.splice(0)).toEqual(['first 1 false', 'second 1 false'])

  registerStoreModule(store, 'WordsStore', module('page'))
  registerStoreModules(store, { reader: module('reader') })
  await expect.poll(() => turns.splice(0)).toEqual(['page 0 true', 'reader 0 true'])

  await runStoreHooks(store, 'onSignOut')
  expect(turns).toEqual(['first empty', 'second empty', 'reader empty', 'page empty'])
})
