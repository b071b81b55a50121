import { onScopeDispose } from 'vue'
import { useAppStore } from '@/core/readerStore'
import type { ScrollEvent } from '@/reader/publication/events/ScrollEvent'

/** Calls `handle` for each event of `BookScroll`, until the calling component is removed. */
export function useScrollEvents(handle: (event: ScrollEvent) => void): void {
  // This function runs for every mutation, and the narration commits one on each frame, so it must be fast.
  const stop = useAppStore().subscribe(({ type, payload }) => {
    if (type === 'PublicationStore/setBookScrollEvent') handle(payload as ScrollEvent)
  })
  onScopeDispose(stop)
}
