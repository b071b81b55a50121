import { ContentDecorator } from '@/reader/text/ContentDecorator'
import type { OffsetPair } from '@/reader/text/stableOffsets'

export const highlightReadParagraph = (paraId: string, className: string): void =>
  document.getElementById(paraId)?.closest('.item-wrapper')?.classList.add(className)

export function highlightReadWord(paraId: string, wordOffset: OffsetPair, className: string): void {
  const paragraph = document.getElementById(paraId)
  if (paragraph) ContentDecorator.decorateStableOffsets([wordOffset], paragraph, className)
}
