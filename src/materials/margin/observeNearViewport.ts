type Listener = (isNear: boolean) => void

const listeners = new WeakMap<Element, Listener>()
const sight = new IntersectionObserver(
  (entries) => entries.forEach(({ target, isIntersecting }) => listeners.get(target)?.(isIntersecting)),
  // A screen above and below: who scrolls finds everything there.
  { rootMargin: '100% 0px' },
)

/** Tells when an element comes near the screen and when it has gone far from it; gives back what ends it. */
export function observeNearViewport(element: Element, listener: Listener): () => void {
  listeners.set(element, listener)
  sight.observe(element)
  return () => sight.unobserve(element)
}
