import { onScopeDispose, type Ref, watch } from 'vue'

/** Calls for each touch of the element that ends where it began, while it is wanted. */
export function useShortTaps(
  root: Readonly<Ref<HTMLElement | null>>,
  isWanted: () => boolean,
  onTap: (event: TouchEvent) => unknown,
): void {
  let listening: AbortController | undefined
  let isTap = false

  function listen(element: HTMLElement): void {
    listening = new AbortController()
    const options = { passive: true, signal: listening.signal }
    element.addEventListener('touchstart', () => (isTap = true), options)
    element.addEventListener('touchmove', () => (isTap = false), options)
    // Who turns his phone holds it by the text.
    window.addEventListener('resize', () => (isTap = false), options)
    element.addEventListener('touchend', (event) => isTap && onTap(event), options)
  }

  const stop = (): void => listening?.abort()
  watch(isWanted, (isNowWanted) => {
    stop()
    isTap = false
    if (isNowWanted && root.value) listen(root.value)
  })
  onScopeDispose(stop)
}
