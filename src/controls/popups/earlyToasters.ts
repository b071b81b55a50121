import type { RootStore, StoreEvent } from '@/core/store'

type ActionEvent = StoreEvent<'actions'>

const collections = new WeakMap<RootStore, { requests: ActionEvent[]; stop: () => void }>()

/** Collects the toasters that are requested before `PopupHost` exists, for example for errors during the start. */
export function collectEarlyToasters(store: RootStore): void {
  const requests: ActionEvent[] = []
  const collect = (event: ActionEvent): void => {
    if (/^ManagePopupStore\/\w*Toaster$/.test(event.type)) requests.push(event)
  }
  collections.set(store, { requests, stop: store.subscribeAction({ after: collect }) })
}

/** Returns the collected requests and stops collecting. From now on, `PopupHost` receives new requests itself. */
export function consumeEarlyToasters(store: RootStore): ActionEvent[] {
  const { requests = [], stop } = collections.get(store) ?? {}
  stop?.()
  collections.delete(store)
  return requests
}
