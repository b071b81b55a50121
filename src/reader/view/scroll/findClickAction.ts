import { AppConstants } from '@/core/constants/AppConstants'

const { SELECTION_LINK_CLASS, SCROLL_LIST_CLASS } = AppConstants
/** The element with the text of a paragraph. Its id is the paragraph id. */
const PARAGRAPH = '[data-before]'

/** What a click in the text does. */
export type ClickAction =
  | { type: 'play'; paraId: string }
  | { type: 'openExcerpt'; slug: string; locator: string; selection: string }
  | { type: 'toggleFootnote'; footnoteLink: Element }

/** Returns what a click on this element does, or undefined if it does nothing. */
export function findClickAction(target: Element): ClickAction | undefined {
  const playButton = target.closest(`.${SCROLL_LIST_CLASS} .paragraph-play-buttons`)
  if (playButton) {
    const paraId = playButton.closest(PARAGRAPH)?.id ?? ''
    return paraId.includes('para_') ? { type: 'play', paraId } : undefined
  }
  const excerptLink = target.closest<HTMLElement>(`.${SELECTION_LINK_CLASS}`)
  if (excerptLink) {
    const { slug = '', locator = '', selection = '' } = excerptLink.dataset
    return { type: 'openExcerpt', slug, locator, selection }
  }
  const footnoteLink = target.closest('a[href]')
  return footnoteLink ? { type: 'toggleFootnote', footnoteLink } : undefined
}
