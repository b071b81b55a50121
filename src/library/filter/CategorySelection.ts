import type { ComputedRef, Ref } from 'vue'

/** What the row of category buttons shows, and what a press does; each kind of page has its own. */
export interface CategorySelection {
  /** Slugs in the order in which they were chosen. */
  selectedSlugs: Ref<string[]>
  /** Slugs of the categories of which only some genres are chosen. */
  partlySelectedSlugs?: Ref<string[]>
  isReady?: ComputedRef<boolean>
  /** The language in which one browses: there are buttons for English alone. */
  language: ComputedRef<string>
  toggleCategory(slug: string): void
}
