import { onBeforeUnmount, shallowRef, type Ref } from 'vue'

/**
 * Finds out which items of a `SlideGroup` are visible, and calls `onChange` after each change. Each item needs the
 * directive `vObserved`, and its index in the attribute `data-book-index`.
 */
export function useVisibleItems(root: Readonly<Ref<HTMLElement | null>>, onChange: () => void) {
  /** The items of which at least half is visible. Empty until the `IntersectionObserver` has reported them. */
  const visibleIndexes = shallowRef<ReadonlySet<number>>(new Set())
  /** The last measured width of each item, by index. An item keeps its width when its content is removed. */
  const itemWidths = new Map<number, number>()
  let observer: IntersectionObserver | undefined

  function updateVisibleIndexes(entries: IntersectionObserverEntry[]): void {
    const next = new Set(visibleIndexes.value)
    for (const { target, intersectionRatio, boundingClientRect } of entries) {
      const index = Number((target as HTMLElement).dataset.bookIndex)
      itemWidths.set(index, boundingClientRect.width)
      if (intersectionRatio >= 0.5) next.add(index)
      else next.delete(index)
    }
    visibleIndexes.value = next
    onChange()
  }

  /** Observes the items that are created after `startObserving`. */
  const vObserved = {
    mounted: (item: HTMLElement) => observer?.observe(item),
    unmounted(item: HTMLElement) {
      observer?.unobserve(item)
      const next = new Set(visibleIndexes.value)
      if (next.delete(Number(item.dataset.bookIndex))) visibleIndexes.value = next
    },
  }

  /** Call this when the component is mounted, with the items that exist already. */
  function startObserving(items: Iterable<Element>): void {
    observer = new IntersectionObserver(updateVisibleIndexes, { root: root.value, threshold: 0.5 })
    for (const item of items) observer.observe(item)
  }

  onBeforeUnmount(() => observer?.disconnect())
  return { visibleIndexes, itemWidths, vObserved, startObserving }
}
