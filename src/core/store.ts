import type { App } from 'vue'
import { createStore, useStore, type Module, type Store } from 'vuex'
import { getLogger } from '@/core/logging/Logger'
import type { StoredDocument } from '@/core/StoredDocument'

/**
 * The modules that are there from the first screen on. Each module's file adds its entry, so that every key and
 * payload is checked anywhere.
 */
// eslint-disable-next-line @typescript-eslint/no-empty-object-type
export interface StoreModules {}

/**
 * Those that come with the reader or with a single page. Where they may be missing they are reached after
 * `hasStoreModule`; the rooms of the reader take their store from `@/core/readerStore`, which knows them all.
 */
// eslint-disable-next-line @typescript-eslint/no-empty-object-type
export interface LateStoreModules {}

export interface AllStoreModules extends StoreModules, LateStoreModules {}

export type LateStoreName = keyof LateStoreModules & string

type Functions = Record<string, (...args: never[]) => unknown>

/** The user's documents are there: at the start, from another device, after a sign-in. */
export interface DocumentArrival {
  /** Whoever finds none of his own here reads them himself when `isInitial` is set or the list is empty. */
  documents: StoredDocument[]
  isInitial: boolean
}

/** What a module does of its own accord; nobody else keeps a list of it. */
interface StoreModuleHooks {
  onDocuments?(store: AppStore, arrival: DocumentArrival): void | Promise<void>
  /** The view of a publication ends; the publication's id can still be read. */
  onViewEnd?(store: AppStore): void | Promise<void>
  /** Before each opening, and on leaving for a page without a publication. */
  onReaderReset?(store: AppStore): void | Promise<void>
  onSignOut?(store: AppStore): void | Promise<void>
}

export interface StoreModule extends StoreModuleHooks {
  state: () => object
  getters: Functions
  mutations: Functions
  actions: Functions
  /** Of the local storage, beyond a sign-out. Only a module that is there from the start can say so. */
  keysToStay?: readonly string[]
}

type Kind = 'getters' | 'mutations' | 'actions'

export type StoreKey<K extends Kind, Late extends LateStoreName = never> = {
  [M in (keyof StoreModules & string) | Late]: `${M}/${keyof AllStoreModules[M][K] & string}`
}[(keyof StoreModules & string) | Late]

type Entry<
  K extends Kind,
  Path,
> = Path extends `${infer M extends keyof AllStoreModules & string}/${infer Name}`
  ? Name extends keyof AllStoreModules[M][K]
    ? AllStoreModules[M][K][Name]
    : never
  : never

type Payload<F> = F extends (context: never, ...payload: infer P) => unknown ? P : never
type Result<F> = F extends (...args: never[]) => infer R ? R : never

/** What an action is dispatched with. */
export type ActionPayload<Path extends StoreKey<'actions', LateStoreName>> = Payload<
  Entry<'actions', Path>
>[0]

export interface ReadStore<Late extends LateStoreName = never> {
  readonly getters: { readonly [Path in StoreKey<'getters', Late>]: Result<Entry<'getters', Path>> }
}

export interface AppStore<Late extends LateStoreName = never> extends ReadStore<Late> {
  commit<Path extends StoreKey<'mutations', Late>>(
    path: Path,
    ...payload: Payload<Entry<'mutations', Path>>
  ): void
  dispatch<Path extends StoreKey<'actions', Late>>(
    path: Path,
    ...payload: Payload<Entry<'actions', Path>>
  ): Promise<Awaited<Result<Entry<'actions', Path>>>>
}

export interface ActionStore<State, Late extends LateStoreName = never> extends AppStore<Late> {
  readonly state: State
}

/** What is called with every action or mutation; `type` is its full key. */
export interface StoreEvent<K extends Kind = Kind> {
  type: StoreKey<K, LateStoreName>
  payload: unknown
}

export interface ActionSubscriber {
  before?: (action: StoreEvent<'actions'>) => void
  after?: (action: StoreEvent<'actions'>) => void
  error?: (action: StoreEvent<'actions'>, state: unknown, error: Error) => void
}

/** The store as the application holds it: it can also be listened to and installed. */
export interface RootStore<Late extends LateStoreName = never> extends AppStore<Late> {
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

interface KnownModules {
  /** Of the store tables, in their order. */
  tables: [name: string, module: Partial<StoreModule>][]
  /** Registered by single pages. */
  pages: [name: string, module: Partial<StoreModule>][]
  hasDocuments: boolean
}

const known = new WeakMap<object, KnownModules>()

/** What an action receives knows the whole state by another name. */
function rootStateOf(store: AppStore): object {
  const { state = {}, rootState = state } = store as { state?: object; rootState?: object }
  return rootState
}

export function createAppStore(modules: Record<string, Partial<StoreModule>>): RootStore {
  const vuexModules = Object.entries(modules).map(([name, module]) => [name, toVuexModule(name, module)])
  const store = createStore({ modules: Object.fromEntries(vuexModules) }) as unknown as RootStore
  known.set(rootStateOf(store), { tables: Object.entries(modules), pages: [], hasDocuments: false })
  return store
}

/** Some modules come later than the first screen; until then there is nothing of theirs to change or to stop. */
export const hasStoreModule = <Late extends LateStoreName>(
  store: AppStore,
  name: Late,
): store is AppStore & AppStore<Late> => name in rootStateOf(store)

type TurnPayload<Turn extends keyof StoreModuleHooks> = Turn extends 'onDocuments' ? [DocumentArrival] : []

async function giveTurns(
  store: AppStore,
  modules: KnownModules['tables'],
  turn: keyof StoreModuleHooks,
  payload: [DocumentArrival] | [],
): Promise<void> {
  const turns: Promise<void>[] = []
  for (const [name, module] of modules) {
    const attempt = async (): Promise<void> => {
      try {
        await (module[turn] as ((...args: unknown[]) => unknown) | undefined)?.(store, ...payload)
      } catch (error) {
        getLogger(name).error(`${turn} failed:`, error)
      }
    }
    turns.push(attempt())
    // A reading ends all at once: what came later would reach the next publication.
    if (turn === 'onDocuments' || turn === 'onSignOut') await turns.at(-1)
  }
  await Promise.all(turns)
}

/**
 * Each module in its turn, after the modules that it may rest on: those of the first screen, those of the reader,
 * those of single pages. One that fails keeps no other from its turn.
 */
export async function runStoreHooks<Turn extends keyof StoreModuleHooks>(
  store: AppStore,
  turn: Turn,
  ...payload: TurnPayload<Turn>
): Promise<void> {
  const modules = known.get(rootStateOf(store))
  if (!modules) return
  if (turn === 'onDocuments') modules.hasDocuments = true
  await giveTurns(store, [...modules.tables, ...modules.pages], turn, payload)
}

export const getKeysToStay = (store: AppStore): string[] =>
  known.get(rootStateOf(store))?.tables.flatMap(([, { keysToStay = [] }]) => keysToStay) ?? []

function register(store: AppStore, modules: KnownModules['tables'], place: 'tables' | 'pages'): void {
  const vuex = store as unknown as Store<object>
  const added = modules.filter(([name]) => !vuex.hasModule(name))
  added.forEach(([name, module]) => vuex.registerModule(name, toVuexModule(name, module)))
  const others = known.get(rootStateOf(store))
  others?.[place].push(...added)
  // They have missed the documents that the others have already read.
  if (others?.hasDocuments) void giveTurns(store, added, 'onDocuments', [{ documents: [], isInitial: true }])
}

/** Adds the modules that come later than the first screen. */
export const registerStoreModules = (store: AppStore, modules: Record<string, StoreModule>): void =>
  register(store, Object.entries(modules), 'tables')

/** Adds a module that only some pages need; a module that is there already stays as it is. */
export function registerStoreModule<Late extends LateStoreName>(
  store: AppStore,
  name: Late,
  module: StoreModule,
): asserts store is AppStore & AppStore<Late> {
  register(store, [[name, module]], 'pages')
}

export const useAppStore = (): RootStore => useStore() as unknown as RootStore
