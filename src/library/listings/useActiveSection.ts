import { nextTick, onBeforeUnmount, onMounted, ref, type Ref } from 'vue'
import type { ListingSection } from '@/library/listings/ListingSection'

/** The longest time that the browser needs to scroll to a section. */
const SCROLL_DURATION_MS = 1000

const findSectionElement = (section: ListingSection): HTMLElement | null =>
  document.getElementById(`${section}-section`)

/** Observes which section of the page is visible, and scrolls to a section when the user selects its tab. */
export function useActiveSection(listSections: () => ListingSection[]): {
  activeSection: Ref<ListingSection>
  scrollToSection(section: ListingSection): Promise<void>
} {
  const activeSection = ref<ListingSection>('books')
  /** True while `scrollToSection` scrolls. The sections on the way do not become active. */
  let isScrolling = false
  let scrollTimer: ReturnType<typeof setTimeout> | undefined
  let observer: IntersectionObserver | undefined

  function updateActiveSection(entries: IntersectionObserverEntry[]): void {
    if (isScrolling) return
    const [mostVisible] = entries
      .filter(({ isIntersecting, intersectionRatio }) => isIntersecting && intersectionRatio > 0)
      .sort((first, second) => second.intersectionRatio - first.intersectionRatio)
    const section = listSections().find((name) => `${name}-section` === mostVisible?.target.id)
    if (section) activeSection.value = section
  }

  onMounted(async () => {
    if (!('IntersectionObserver' in window)) return
    // Observes the part of the window between 20 % and 40 % of its height.
    observer = new IntersectionObserver(updateActiveSection, { rootMargin: '-20% 0px -60% 0px' })
    await nextTick()
    for (const element of listSections().map(findSectionElement)) if (element) observer.observe(element)
  })
  onBeforeUnmount(() => observer?.disconnect())

  async function scrollToSection(section: ListingSection): Promise<void> {
    isScrolling = true
    activeSection.value = section
    clearTimeout(scrollTimer)
    await nextTick()
    findSectionElement(section)?.scrollIntoView({ behavior: 'smooth' })
    scrollTimer = setTimeout(() => (isScrolling = false), SCROLL_DURATION_MS)
  }

  return { activeSection, scrollToSection }
}
