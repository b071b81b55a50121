const HANDS = ['wheel', 'touchmove', 'pointerdown', 'keydown'] as const

/** Whoever scrolls, jumps or presses play does it with a hand. Gives back what ends it. */
export function watchUserInput(react: (event: Event) => void): () => void {
  const options = { capture: true, passive: true }
  HANDS.forEach((event) => window.addEventListener(event, react, options))
  return () => HANDS.forEach((event) => window.removeEventListener(event, react, options))
}
