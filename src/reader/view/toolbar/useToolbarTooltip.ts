import { shallowRef } from 'vue'
import { TooltipModel } from '@/controls/menus/TooltipModel'
import { useAppStore } from '@/core/readerStore'
import { localize } from '@/i18n/LocalizationService'
import { findParagraphAtPercent } from '@/reader/view/toolbar/findParagraphAtPercent'

const RESET_BUTTON_SELECTOR = '#resetProgressId'

/**
 * While the progress slider is open, the tooltip shows the chapter at the pointer, or the label of the reset button.
 */
export function useToolbarTooltip(bookId: string) {
  const store = useAppStore()
  const { getters } = store
  const tooltip = shallowRef(TooltipModel.createEmptyTopInfoTooltip())

  function setTooltip(text: string, targetElement: Element | null, xOffset = 0): void {
    const next = TooltipModel.createEmptyTopInfoTooltip()
    tooltip.value = Object.assign(next, { text, targetElement, xOffset })
  }

  function hideTooltip(): void {
    if (tooltip.value.targetElement) tooltip.value = TooltipModel.createEmptyTopInfoTooltip()
  }

  /** Returns the paragraph number and chapter title, or an empty string if the position is not in a chapter. */
  function getChapterLabel(percent: number): string {
    const fields = getters['ProgressStore/getExtraContentFields']({ publicationId: bookId }) ?? {}
    const entry = fields[findParagraphAtPercent(fields, percent) ?? '']
    if (!entry?.chapterName || percent < 0 || percent > 100) return ''
    const paragraphNumber = String(entry.paraNum)
    // The chapter number is already part of a paragraph number such as "3.12", so "3." is removed from the title.
    const chapterNumber = paragraphNumber.slice(0, paragraphNumber.indexOf('.') + 1)
    return `${paragraphNumber} ${entry.chapterName.replace(chapterNumber, '')}`
  }

  function showTooltip(event: PointerEvent): void {
    if (getters['ContextStore/getIsProgressbarCompact']) return
    const target = event.target as Element
    const resetButton = target.closest(RESET_BUTTON_SELECTOR)
    if (resetButton && event.pointerType === 'mouse') {
      setTooltip(localize('ProgressToolbar.ResetButton.Tooltip'), resetButton)
      return
    }
    const toolbar = event.currentTarget as Element
    const track = toolbar.querySelector('.slider-container')?.getBoundingClientRect()
    const text = track ? getChapterLabel(((event.clientX - track.left) / track.width) * 100) : ''
    if (text) setTooltip(text, toolbar.querySelector('.extended-view'), event.clientX)
    else hideTooltip()
  }

  return { tooltip, showTooltip, hideTooltip }
}
