import type { RootStore, StoreEvent } from '@/core/store'

type ActionEvent = StoreEvent<'actions'>

const waiting = new WeakMap<RootStore, { requests: ActionEvent[]; stop: () => void }>()

/** The start reports its failures before the page stands: what it asks to show is kept until somebody can. */
export function collectEarlyToasters(store: RootStore): void {
  const requests: ActionEvent[] = []
  const keep = (event: ActionEvent): void => {
    if (/^ManagePopupStore\/\w*Toaster$/.test(event.type)) requests.push(event)
  }
  waiting.set(store, { requests, stop: store.subscribeAction({ after: keep }) })
}

/** Once: from now on the asker listens himself. */
export function takeEarlyToasters(store: RootStore): ActionEvent[] {
  const { requests = [], stop } = waiting.get(store) ?? {}
  stop?.()
  waiting.delete(store)
  return requests
}
