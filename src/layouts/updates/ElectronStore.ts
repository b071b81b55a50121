import type { ActionStore } from '@/core/store'
import { PromiseUtils, type Deferred } from '@/core/utilities/PromiseUtils'
import { UpdateEvents, type UpdateEvent } from '@/layouts/updates/UpdateEvents'
import { desktopShell } from '@/platform/shells/desktopShell'
import { ElectronBridge } from '@/platform/shells/ElectronBridge'

type State = Record<string, never>
type Store = ActionStore<State, 'ElectronStore' | 'UpdateStore'>

/** Resolved with the result of a check that the user has started. */
let manualCheck: Deferred<UpdateEvent> | undefined

/** Updates of the desktop application. It finds and installs them itself, and reports them as events. */
export const ElectronStore = {
  state: (): State => ({}),
  getters: {},
  mutations: {},
  actions: {
    async subscribeForElectronEvents(store: Store): Promise<void> {
      for (const event of Object.values(UpdateEvents)) {
        desktopShell.on(event, () => void store.dispatch('UpdateStore/processEvent', event))
      }
    },
    async checkForUpdates(_store: Store): Promise<void> {
      ElectronBridge.checkForUpdates()
    },
    /** Returns the next event of the desktop application, even if an earlier check has caused it. */
    async manualCheckForUpdates(store: Store): Promise<UpdateEvent> {
      manualCheck = PromiseUtils.createDeferred()
      const { promise } = manualCheck
      await store.dispatch('ElectronStore/checkForUpdates')
      return promise
    },
    /** `UpdateStore` passes each event on to this action, which ends a check that the user has started. */
    async processEvent(_store: Store, event: UpdateEvent): Promise<void> {
      manualCheck?.resolve(event)
      manualCheck = undefined
    },
  },
}

declare module '@/core/store' {
  interface LateStoreModules {
    ElectronStore: typeof ElectronStore
  }
}
