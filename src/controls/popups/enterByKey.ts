/** Who has opened something by a key goes on in it; whoever used the mouse leaves the keys to the page. */
export function enterByKey(element?: HTMLElement | null): void {
  const isOpenedByKey = document.activeElement?.matches(
    ':is(button, a, [role=button], [readonly]):focus-visible',
  )
  if (isOpenedByKey) element?.focus({ preventScroll: true })
}
