const INPUT_EVENTS = ['wheel', 'touchmove', 'pointerdown', 'keydown'] as const

/** Calls `handle` when the user scrolls, clicks or presses a key. Returns a function that removes the listeners. */
export function watchUserInput(handle: (event: Event) => void): () => void {
  const options = { capture: true, passive: true }
  INPUT_EVENTS.forEach((name) => window.addEventListener(name, handle, options))
  return () => INPUT_EVENTS.forEach((name) => window.removeEventListener(name, handle, options))
}
