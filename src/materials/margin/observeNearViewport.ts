type Listener = (isNear: boolean) => void

const listeners = new WeakMap<Element, Listener>()
const observer = new IntersectionObserver(
  (entries) => entries.forEach(({ target, isIntersecting }) => listeners.get(target)?.(isIntersecting)),
  // One screen height above and below the viewport, so that the element is ready when the user scrolls to it.
  { rootMargin: '100% 0px' },
)

/** Calls the listener when the element comes near the viewport or moves away. Returns a function that stops this. */
export function observeNearViewport(element: Element, listener: Listener): () => void {
  listeners.set(element, listener)
  observer.observe(element)
  return () => observer.unobserve(element)
}
