import { onScopeDispose } from 'vue'
import { useAppStore } from '@/core/readerStore'
import type { ScrollEvent } from '@/reader/publication/events/ScrollEvent'

/** Hears the book scroll. Narration commits on every frame: one look-up by name is all that happens then. */
export function useScrollEvents(react: (event: ScrollEvent) => void): void {
  const stop = useAppStore().subscribe(({ type, payload }) => {
    if (type === 'PublicationStore/setBookScrollEvent') react(payload as ScrollEvent)
  })
  onScopeDispose(stop)
}
