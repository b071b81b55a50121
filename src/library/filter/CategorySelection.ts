import type { ComputedRef, Ref } from 'vue'

/** What the category buttons show, and what a click on them does. */
export interface CategorySelection {
  /** The selected categories, in the order in which the user selected them. */
  selectedSlugs: Ref<string[]>
  /** The categories of which only some genres are selected. */
  partlySelectedSlugs?: Ref<string[]>
  /** If this is false, the buttons are disabled. */
  isReady?: ComputedRef<boolean>
  /** The language of the books on the page. The buttons are only shown for English. */
  language: ComputedRef<string>
  toggleCategory(slug: string): void
}
