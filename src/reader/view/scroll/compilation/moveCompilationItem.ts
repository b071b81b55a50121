import { nextTick } from 'vue'
import type { AppStore } from '@/core/readerStore'
import { CompilationEditEvents } from '@/reader/parts/CompilationEditEvents'
import type { EditControlsEvent } from '@/reader/publication/events/EditControlsEvent'

type MoveEvent = Exclude<EditControlsEvent, { type: typeof CompilationEditEvents.OPEN_MENU }>

/**
 * Moves an excerpt or section up or down. If the user has pressed its button with the keyboard, the focus moves along,
 * so that they can move the item further.
 */
export async function moveCompilationItem(
  store: AppStore,
  compilationId: string,
  { type, data }: MoveEvent,
  container: Element | null,
): Promise<void> {
  const isUp = type === CompilationEditEvents.MOVE_UP
  const focusedElement = container?.querySelector('.move-controls :focus-visible')?.closest('.item')
  const newElement = isUp ? focusedElement?.previousElementSibling : focusedElement?.nextElementSibling
  await store.dispatch(isUp ? 'CompilationsStore/moveSelectionUp' : 'CompilationsStore/moveSelectionDown', {
    compilationId,
    ...data,
  })
  // Each element stays in its place. So after the next render, `newElement` contains the moved item.
  await nextTick()
  newElement?.querySelector<HTMLElement>(`.move-controls button:${isUp ? 'first' : 'last'}-of-type`)?.focus()
}
