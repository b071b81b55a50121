import { onScopeDispose, type Ref, watch } from 'vue'

/** Calls `onTap` when the user taps the element without moving the finger, as long as `isEnabled` returns true. */
export function useShortTaps(
  root: Readonly<Ref<HTMLElement | null>>,
  isEnabled: () => boolean,
  onTap: (event: TouchEvent) => unknown,
): void {
  let listeners: AbortController | undefined
  let isTap = false

  function addListeners(element: HTMLElement): void {
    listeners = new AbortController()
    const options = { passive: true, signal: listeners.signal }
    element.addEventListener('touchstart', () => (isTap = true), options)
    element.addEventListener('touchmove', () => (isTap = false), options)
    // Users often touch the text when they rotate their phone, which changes the size of the window.
    window.addEventListener('resize', () => (isTap = false), options)
    element.addEventListener(
      'touchend',
      (event) => {
        if (isTap) onTap(event)
      },
      options,
    )
  }

  const removeListeners = (): void => listeners?.abort()
  watch(isEnabled, (isNowEnabled) => {
    removeListeners()
    isTap = false
    if (isNowEnabled && root.value) addListeners(root.value)
  })
  onScopeDispose(removeListeners)
}
