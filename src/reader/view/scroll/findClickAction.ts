import { AppConstants } from '@/core/constants/AppConstants'

const { SELECTION_LINK_CLASS, SCROLL_LIST_CLASS } = AppConstants

/** What a tap in the text asks for. */
export type ClickAction =
  | { type: 'play'; paraId: string }
  | { type: 'openExcerpt'; slug: string; locator: string; selection: string }
  | { type: 'toggleFootnote'; footnoteLink: Element }

export function findClickAction(target: Element): ClickAction | undefined {
  const button = target.closest(`.${SCROLL_LIST_CLASS} .paragraph-play-buttons`)
  if (button) {
    const paraId = button.closest('[data-before]')?.id ?? ''
    return paraId.includes('para_') ? { type: 'play', paraId } : undefined
  }
  const excerpt = target.closest<HTMLElement>(`.${SELECTION_LINK_CLASS}`)
  if (excerpt) {
    const { slug = '', locator = '', selection = '' } = excerpt.dataset
    return { type: 'openExcerpt', slug, locator, selection }
  }
  const mark = target.closest('a[href]')
  return mark ? { type: 'toggleFootnote', footnoteLink: mark } : undefined
}
