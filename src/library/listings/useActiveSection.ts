import { nextTick, onBeforeUnmount, onMounted, ref, type Ref } from 'vue'
import type { ListingSection } from '@/library/listings/ListingSection'

/** In ms: as long as the page moves by itself, it does not say where one is. */
const SCROLL_TIME = 1000

const findSection = (id: ListingSection): HTMLElement | null => document.getElementById(`${id}-section`)

let timer: ReturnType<typeof setTimeout> | undefined

/** Which section of the page one is reading, and the way to the others. */
export function useActiveSection(list: () => ListingSection[]): {
  activeSection: Ref<ListingSection>
  scrollToSection(id: ListingSection): Promise<void>
} {
  const active = ref<ListingSection>('books')
  let isMoving = false
  let observer: IntersectionObserver | undefined

  function follow(entries: IntersectionObserverEntry[]): void {
    if (isMoving) return
    const seen = entries
      .filter(({ isIntersecting, intersectionRatio }) => isIntersecting && intersectionRatio > 0)
      .sort((first, second) => second.intersectionRatio - first.intersectionRatio)
    const id = list().find((section) => `${section}-section` === seen[0]?.target.id)
    if (id) active.value = id
  }

  onMounted(async () => {
    if (!('IntersectionObserver' in window)) return
    observer = new IntersectionObserver(follow, { rootMargin: '-20% 0px -60% 0px' })
    await nextTick()
    for (const section of list().map(findSection)) if (section) observer.observe(section)
  })
  onBeforeUnmount(() => observer?.disconnect())

  async function choose(id: ListingSection): Promise<void> {
    isMoving = true
    active.value = id
    clearTimeout(timer)
    await nextTick()
    findSection(id)?.scrollIntoView({ behavior: 'smooth' })
    timer = setTimeout(() => (isMoving = false), SCROLL_TIME)
  }

  return { activeSection: active, scrollToSection: choose }
}
