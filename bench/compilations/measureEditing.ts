import type { RootStore } from '@/core/readerStore'

/**
 * Runs in the page. Moves one excerpt and removes another one. Returns the duration of the longest task in ms, or 0 if
 * none took more than 50 ms.
 */
export async function measureEditing(store: RootStore, compilationId: string): Promise<number> {
  const wait = () => new Promise((resolve) => setTimeout(resolve, 500))
  store.commit('CompilationsStore/setIsEditMode', true)
  await wait()
  let longest = 0
  const observer = new PerformanceObserver((list) => {
    longest = Math.max(longest, ...list.getEntries().map(({ duration }) => duration))
  })
  observer.observe({ type: 'longtask' })
  await store.dispatch('CompilationsStore/moveSelectionDown', { compilationId, paraId: 'para_3' })
  await wait()
  await store.dispatch('CompilationsStore/removeSelection', { compilationId, paraId: 'para_2' })
  await wait()
  observer.disconnect()
  store.commit('CompilationsStore/setIsEditMode', false)
  return longest
}
