import { type Ref, ref } from 'vue'
import { useRouter } from 'vue-router'
import { getLogger } from '@/core/logging/Logger'
import { useAppStore } from '@/core/readerStore'
import { PublicationLogicService } from '@/reader/following/PublicationLogicService'
import { PublicationNavigateLogicService } from '@/reader/opening/PublicationNavigateLogicService'
import type { ClickAction } from '@/reader/view/scroll/findClickAction'
import { toggleFootnote } from '@/reader/view/scroll/paragraph/footnotes'

const logger = getLogger('BookScroll')

/** Does what a click in the text requests: plays a paragraph, opens the book of an excerpt, or toggles a footnote. */
export function useClickActions(wrapper: Readonly<Ref<HTMLElement | null>>) {
  const store = useAppStore()
  const router = useRouter()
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

  return { hasPlayedParagraph, runClickAction }
}
