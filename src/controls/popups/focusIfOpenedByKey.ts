/**
 * Moves the focus into a popup or menu that the user has opened with the keyboard, unless it is already inside. After a
 * click, the focus stays on the page.
 */
export function focusIfOpenedByKey(element?: HTMLElement | null): void {
  const { activeElement } = document
  const isOpenedByKey = activeElement?.matches(':is(button, a, [role=button], [readonly]):focus-visible')
  const isInside = element?.closest('.v-overlay__content')?.contains(activeElement)
  if (isOpenedByKey && !isInside) element?.focus({ preventScroll: true })
}
