import type { App } from 'vue'
import { createStore, useStore, type Module, type Store } from 'vuex'
import { getLogger } from '@/core/logging/Logger'
import type { StoredDocument } from '@/core/StoredDocument'

/**
 * The modules that are registered before the first screen. The file of each module adds its entry here, so that
 * TypeScript checks all keys and payloads.
 */
// eslint-disable-next-line @typescript-eslint/no-empty-object-type
export interface StoreModules {}

/**
 * The modules that are loaded with the reader or with a single page. Code that is loaded with them imports its store
 * types from `@/core/readerStore`. All other code must check `hasStoreModule` before it uses them.
 */
// eslint-disable-next-line @typescript-eslint/no-empty-object-type
export interface LateStoreModules {}

export interface AllStoreModules extends StoreModules, LateStoreModules {}

export type LateStoreName = keyof LateStoreModules & string

type Functions = Record<string, (...args: never[]) => unknown>

/** What a module receives when documents of the user have arrived or changed. */
export interface DocumentArrival {
  documents: StoredDocument[]
  /** Whether documents that are not in the list can have changed, too. Each module then loads its own. */
  areOthersOutdated: boolean
  /** True at the start, after a sign-in and after the first replication. All documents are then outdated. */
  isInitial: boolean
}

/** Makes each module load its documents. */
export const ALL_DOCUMENTS: DocumentArrival = { documents: [], areOthersOutdated: true, isInitial: true }

/** The functions of a module that `runStoreHooks` calls. */
interface StoreModuleHooks {
  onDocuments?(store: AppStore, arrival: DocumentArrival): void | Promise<void>
  /** Called when a publication closes. The store still has its id. */
  onViewEnd?(store: AppStore): void | Promise<void>
  /** Called before a publication opens, and when the user leaves the reader for a page without a publication. */
  onReaderReset?(store: AppStore): void | Promise<void>
  onSignOut?(store: AppStore): void | Promise<void>
}

export interface StoreModule extends StoreModuleHooks {
  state: () => object
  getters: Functions
  mutations: Functions
  actions: Functions
  /**
   * Keys in local storage that a sign-out must keep. Modules in `LateStoreModules` cannot have them, because they may
   * not be loaded at that time.
   */
  keysToStay?: readonly string[]
}

type Kind = 'getters' | 'mutations' | 'actions'

/** A full key, such as "LibraryStore/getBooks". `Late` lists the modules of `LateStoreModules` that may be used. */
export type StoreKey<K extends Kind, Late extends LateStoreName = never> = {
  [M in (keyof StoreModules & string) | Late]: `${M}/${keyof AllStoreModules[M][K] & string}`
}[(keyof StoreModules & string) | Late]

/** The type of the getter, mutation or action with this full key. */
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

/** The type of the payload of an action. */
export type ActionPayload<Path extends StoreKey<'actions', LateStoreName>> = Payload<
  Entry<'actions', Path>
>[0]

/** The part of the store that getters may use. */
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

/** The store as an action receives it, with the state of its module. */
export interface ActionStore<State, Late extends LateStoreName = never> extends AppStore<Late> {
  readonly state: State
}

/** An action or mutation, as subscribers of the store receive it. */
export interface StoreEvent<K extends Kind = Kind> {
  /** The full key. */
  type: StoreKey<K, LateStoreName>
  payload: unknown
}

export interface ActionSubscriber {
  before?: (action: StoreEvent<'actions'>) => void
  after?: (action: StoreEvent<'actions'>) => void
  error?: (action: StoreEvent<'actions'>, state: unknown, error: Error) => void
}

/**
 * The whole store, as `createAppStore` returns it. Only this type has the functions to install it and subscribe to it.
 */
export interface RootStore<Late extends LateStoreName = never> extends AppStore<Late> {
  install(app: App): void
  subscribe(listener: (mutation: StoreEvent<'mutations'>) => void): () => void
  subscribeAction(subscriber: ActionSubscriber): () => void
}

const addPrefixToKeys = <T>(name: string, entries: Record<string, T> = {}): Record<string, T> =>
  Object.fromEntries(Object.entries(entries).map(([key, value]) => [`${name}/${key}`, value]))

type AnyGetter = (state: unknown, store: ReadStore) => unknown

function toVuexModule(name: string, module: Partial<StoreModule>): Module<object, object> {
  const getters = Object.entries((module.getters ?? {}) as Record<string, AnyGetter>).map(([key, getter]) => [
    key,
    (state: object, allGetters: unknown) => getter(state, { getters: allGetters as ReadStore['getters'] }),
  ])
  return {
    state: module.state ?? (() => ({})),
    getters: addPrefixToKeys(name, Object.fromEntries(getters)),
    mutations: addPrefixToKeys(name, module.mutations) as Module<object, object>['mutations'],
    actions: addPrefixToKeys(name, module.actions) as Module<object, object>['actions'],
  }
}

type NamedModule = [name: string, module: Partial<StoreModule>]

interface RegisteredModules {
  /** The modules in `start/stores.ts` and `start/readerStores.ts`, in the order of these tables. */
  shared: NamedModule[]
  /** The modules that single pages have registered. */
  ofPages: NamedModule[]
  /** Whether the hook `onDocuments` has been called. */
  haveDocumentsArrived: boolean
}

/** The registered modules of each store, by its root state. */
const registeredModules = new WeakMap<object, RegisteredModules>()

/**
 * Returns the state of all modules. In the store itself it is called `state`, in the context of an action `rootState`.
 */
function getRootState(store: AppStore): object {
  const { state = {}, rootState = state } = store as { state?: object; rootState?: object }
  return rootState
}

export function createAppStore(modules: Record<string, Partial<StoreModule>>): RootStore {
  const vuexModules = Object.entries(modules).map(([name, module]) => [name, toVuexModule(name, module)])
  const store = createStore({ modules: Object.fromEntries(vuexModules) }) as unknown as RootStore
  registeredModules.set(getRootState(store), {
    shared: Object.entries(modules),
    ofPages: [],
    haveDocumentsArrived: false,
  })
  return store
}

/** Whether a module of `LateStoreModules` is registered already. */
export const hasStoreModule = <Late extends LateStoreName>(
  store: AppStore,
  name: Late,
): store is AppStore & AppStore<Late> => name in getRootState(store)

type HookName = keyof StoreModuleHooks
type HookPayload<Hook extends HookName> = Hook extends 'onDocuments' ? [DocumentArrival] : []

async function runHookInModule(
  store: AppStore,
  [name, module]: NamedModule,
  hook: HookName,
  payload: [DocumentArrival] | [],
): Promise<void> {
  try {
    await (module[hook] as ((...args: unknown[]) => unknown) | undefined)?.(store, ...payload)
  } catch (error) {
    getLogger(name).error(`${hook} failed:`, error)
  }
}

async function runHookInModules(
  store: AppStore,
  modules: NamedModule[],
  hook: HookName,
  payload: [DocumentArrival] | [],
): Promise<void> {
  const isSequential = hook === 'onDocuments' || hook === 'onSignOut'
  const runs: Promise<void>[] = []
  for (const module of modules) {
    const run = runHookInModule(store, module, hook, payload)
    runs.push(run)
    // The other hooks start in all modules at the same time. If a module waited for another one, the next publication
    // could be open by then, and the hook would change that one.
    if (isSequential) await run
  }
  await Promise.all(runs)
}

/**
 * Calls a hook of all modules: first those of the application, then of the reader, then of single pages. A module can
 * therefore rely on those before it. If the hook fails in one module, the others are still called.
 */
export async function runStoreHooks<Hook extends HookName>(
  store: AppStore,
  hook: Hook,
  ...payload: HookPayload<Hook>
): Promise<void> {
  const modules = registeredModules.get(getRootState(store))
  if (!modules) return
  if (hook === 'onDocuments') modules.haveDocumentsArrived = true
  await runHookInModules(store, [...modules.shared, ...modules.ofPages], hook, payload)
}

/** Returns the keys in local storage that a sign-out must keep. */
export const getKeysToStay = (store: AppStore): string[] =>
  registeredModules.get(getRootState(store))?.shared.flatMap(([, { keysToStay = [] }]) => keysToStay) ?? []

/** Registers the modules that the store does not have yet. */
function registerMissingModules(store: AppStore, modules: NamedModule[], list: 'shared' | 'ofPages'): void {
  const vuex = store as unknown as Store<object>
  const added = modules.filter(([name]) => !vuex.hasModule(name))
  added.forEach(([name, module]) => vuex.registerModule(name, toVuexModule(name, module)))
  const registered = registeredModules.get(getRootState(store))
  registered?.[list].push(...added)
  // These modules were registered after the user's documents had arrived, so they must load their documents now.
  if (registered?.haveDocumentsArrived) {
    void runHookInModules(store, added, 'onDocuments', [ALL_DOCUMENTS])
  }
}

/** Registers the modules of the reader, which are loaded after the first screen. */
export const registerReaderModules = (store: AppStore, modules: Record<string, StoreModule>): void =>
  registerMissingModules(store, Object.entries(modules), 'shared')

/** Registers a module that only some pages need. If it is registered already, it keeps its state. */
export function registerStoreModule<Late extends LateStoreName>(
  store: AppStore,
  name: Late,
  module: StoreModule,
): asserts store is AppStore & AppStore<Late> {
  registerMissingModules(store, [[name, module]], 'ofPages')
}

export const useAppStore = (): RootStore => useStore() as unknown as RootStore
