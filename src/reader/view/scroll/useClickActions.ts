import { type Ref, ref } from 'vue'
import { useRouter } from 'vue-router'
import { getLogger } from '@/core/logging/Logger'
import { useAppStore } from '@/core/readerStore'
import { PublicationLogicService } from '@/reader/following/PublicationLogicService'
import { PublicationNavigateLogicService } from '@/reader/opening/PublicationNavigateLogicService'
import { type ClickAction, findClickAction } from '@/reader/view/scroll/findClickAction'
import { toggleFootnote } from '@/reader/view/scroll/paragraph/footnotes'

const logger = getLogger('BookScroll')

/**
 * Handles clicks in the text, which play a paragraph, open the book of an excerpt, or show and hide a footnote. Until
 * the text is stable for the first time, they have no effect.
 */
export function useClickActions(
  wrapper: Readonly<Ref<HTMLElement | null>>,
  isOpening: Readonly<Ref<boolean>>,
) {
  const store = useAppStore()
  const router = useRouter()
  /** `BookScroll` sets a CSS class while this is true. At present, no style depends on that class. */
  const hasPlayedParagraph = ref(false)

  async function playParagraph(paraId: string): Promise<void> {
    hasPlayedParagraph.value = true
    // The play button is hidden while the narration plays. If it kept the focus, the space key would not pause the
    // narration.
    if (document.activeElement instanceof HTMLElement) document.activeElement.blur()
    try {
      await PublicationLogicService.playAudioFromParaId(store, { paraId })
    } catch (error) {
      // The audio player shows an error message.
      logger.warn(`${paraId} was not played: ${error}`)
    }
  }

  function runClickAction(action: ClickAction): void {
    switch (action.type) {
      case 'play':
        void playParagraph(action.paraId)
        break
      case 'openExcerpt': {
        const { slug, locator: paragraphId, selection: selectionString } = action
        const request = { slug, paragraphId, highlight: { selectionString } }
        void PublicationNavigateLogicService.openPublication(store, router, request)
        break
      }
      case 'toggleFootnote': {
        const areAllExpanded =
          store.getters['ReadingSettingsStore/getReadingSettingsView'].expandedFootnotesMode
        if (!areAllExpanded && wrapper.value) toggleFootnote(action.footnoteLink, wrapper.value)
      }
    }
  }

  function handleTextClick(event: MouseEvent): void {
    const isInText = event.target instanceof Element && event.target.closest('.book-content-item')
    if (!isInText) return
    // Links in the text would change the hash of the URL, which contains the route.
    event.preventDefault()
    const action = isOpening.value ? undefined : findClickAction(event.target)
    if (action) runClickAction(action)
  }

  /**
   * Call this when Enter is pressed. The link from an excerpt to its book is not an `<a>` element, so the browser does
   * not click it.
   */
  function clickExcerptLink({ target }: KeyboardEvent): void {
    if (target instanceof HTMLElement && target.matches('[role="link"]')) target.click()
  }

  return { hasPlayedParagraph, handleTextClick, clickExcerptLink }
}
