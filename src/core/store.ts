import { createStore, useStore, type Module, type Store } from 'vuex'
import type { App } from 'vue'

/** Each store module's file adds its entry, so that every key and payload is checked anywhere. */
// eslint-disable-next-line @typescript-eslint/no-empty-object-type
export interface StoreModules {}

type Functions = Record<string, (...args: never[]) => unknown>

export interface StoreModule {
  state: () => object
  getters: Functions
  mutations: Functions
  actions: Functions
}

type Kind = 'getters' | 'mutations' | 'actions'

export type StoreKey<K extends Kind> = {
  [M in keyof StoreModules & string]: `${M}/${keyof StoreModules[M][K] & string}`
}[keyof StoreModules & string]

type Entry<K extends Kind, Path> = Path extends `${infer M extends keyof StoreModules & string}/${infer Name}`
  ? Name extends keyof StoreModules[M][K]
    ? StoreModules[M][K][Name]
    : never
  : never

type Payload<F> = F extends (context: never, ...payload: infer P) => unknown ? P : never
type Result<F> = F extends (...args: never[]) => infer R ? R : never

/** What an action is dispatched with. */
export type ActionPayload<Path extends StoreKey<'actions'>> = Payload<Entry<'actions', Path>>[0]

export interface ReadStore {
  readonly getters: { readonly [Path in StoreKey<'getters'>]: Result<Entry<'getters', Path>> }
}

export interface AppStore extends ReadStore {
  commit<Path extends StoreKey<'mutations'>>(path: Path, ...payload: Payload<Entry<'mutations', Path>>): void
  dispatch<Path extends StoreKey<'actions'>>(
    path: Path,
    ...payload: Payload<Entry<'actions', Path>>
  ): Promise<Awaited<Result<Entry<'actions', Path>>>>
}

export interface ActionStore<State> extends AppStore {
  readonly state: State
}

/** What is called with every action or mutation; `type` is its full key. */
export interface StoreEvent<K extends Kind = Kind> {
  type: StoreKey<K>
  payload: unknown
}

export interface ActionSubscriber {
  before?: (action: StoreEvent<'actions'>) => void
  after?: (action: StoreEvent<'actions'>) => void
  error?: (action: StoreEvent<'actions'>, state: unknown, error: Error) => void
}

/** The store as the application holds it: it can also be listened to and installed. */
export interface RunningStore extends AppStore {
  install(app: App): void
  subscribe(listener: (mutation: StoreEvent<'mutations'>) => void): () => void
  subscribeAction(subscriber: ActionSubscriber): () => void
}

const withPrefix = <T>(name: string, entries: Record<string, T> = {}): Record<string, T> =>
  Object.fromEntries(Object.entries(entries).map(([key, value]) => [`${name}/${key}`, value]))

type AnyGetter = (state: unknown, store: ReadStore) => unknown

function toVuexModule(name: string, module: Partial<StoreModule>): Module<object, object> {
  const getters = Object.entries((module.getters ?? {}) as Record<string, AnyGetter>).map(([key, getter]) => [
    key,
    (state: object, allGetters: unknown) => getter(state, { getters: allGetters as ReadStore['getters'] }),
  ])
  return {
    state: module.state ?? (() => ({})),
    getters: withPrefix(name, Object.fromEntries(getters)),
    mutations: withPrefix(name, module.mutations) as Module<object, object>['mutations'],
    actions: withPrefix(name, module.actions) as Module<object, object>['actions'],
  }
}

export function createAppStore(modules: Record<string, Partial<StoreModule>>): RunningStore {
  const vuexModules = Object.entries(modules).map(([name, module]) => [name, toVuexModule(name, module)])
  return createStore({ modules: Object.fromEntries(vuexModules) }) as unknown as RunningStore
}

/** Some modules come later than the first screen; until then there is nothing of theirs to change or to stop. */
export function hasStoreModule(store: AppStore, name: keyof StoreModules & string): boolean {
  // What an action receives knows the whole state by another name.
  const { state = {}, rootState = state } = store as { state?: object; rootState?: object }
  return Object.hasOwn(rootState, name)
}

/** Adds a module that only some pages need; a module that is there already stays as it is. */
export function registerStoreModule(
  store: AppStore,
  name: keyof StoreModules & string,
  module: StoreModule,
): void {
  const vuex = store as unknown as Store<object>
  if (!vuex.hasModule(name)) vuex.registerModule(name, toVuexModule(name, module))
}

export const useAppStore = (): RunningStore => useStore() as unknown as RunningStore
