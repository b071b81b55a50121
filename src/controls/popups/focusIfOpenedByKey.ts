/**
 * Who has opened something by a key goes on in it, unless he was quicker and has done so already; whoever used the mouse
 * leaves the keys to the page.
 */
export function focusIfOpenedByKey(element?: HTMLElement | null): void {
  const { activeElement } = document
  const isOpenedByKey = activeElement?.matches(':is(button, a, [role=button], [readonly]):focus-visible')
  const isInside = element?.closest('.v-overlay__content')?.contains(activeElement)
  if (isOpenedByKey && !isInside) element?.focus({ preventScroll: true })
}
