import type Quill from 'quill'
import { localize } from '@/i18n/LocalizationService'

/** In ms. By then, Quill has moved the bar to its default position. */
const POSITION_DELAY = 50

const parsePixels = (value: string): number => Number.parseFloat(value) || 0

/** Labels Quill's link bar, which shows and edits the URL of a link, and keeps it inside the text area. */
export function setUpLinkBar(editor: Quill): { update(isLinkShown: boolean): void; cancelTimer(): void } {
  const bar = editor.container.querySelector<HTMLElement>('.ql-tooltip')
  const actionButton = bar?.querySelector<HTMLElement>('.ql-action')
  let timer: ReturnType<typeof setTimeout> | undefined

  bar?.setAttribute('data-label', 'Link:')
  bar?.querySelector('.ql-remove')?.setAttribute('data-action', 'Remove')
  // Quill shows the value of this attribute as placeholder.
  bar?.querySelector('input')?.removeAttribute('data-link')

  /** Moves the bar back into the text area if Quill has placed it partly outside. */
  function positionBar(): void {
    if (!bar || bar.classList.contains('ql-hidden')) return
    // The stylesheet fades the bar in, so that users don't see it jump.
    bar.style.opacity = '0'
    const { paddingLeft, paddingTop } = getComputedStyle(editor.root)
    const padding = parsePixels(paddingLeft)
    const maxLeft = editor.root.clientWidth - bar.offsetWidth
    if (bar.offsetLeft < 0) bar.style.left = `${padding}px`
    else if (bar.offsetLeft > maxLeft) {
      // If there is no room for the padding on both sides, the bar is centred.
      bar.style.left = `${Math.max(maxLeft / 2, maxLeft - padding)}px`
    }
    if (bar.offsetTop < 0) bar.style.top = `${bar.offsetHeight + parsePixels(paddingTop)}px`
    bar.style.opacity = '1'
    bar.scrollIntoView({ block: 'nearest', behavior: 'smooth' })
  }

  return {
    /**
     * Call this when the bar may have opened. If it shows the URL of a link, its button is "Edit". If the user enters a
     * URL, the button is "Save".
     */
    update(isLinkShown) {
      actionButton?.setAttribute('data-action', localize(isLinkShown ? 'Edit' : 'Save'))
      if (!bar) return
      // Quill sets this margin when the text scrolls.
      bar.style.marginTop = ''
      clearTimeout(timer)
      if (bar.classList.contains('ql-hidden')) bar.removeAttribute('style')
      else timer = setTimeout(positionBar, POSITION_DELAY)
    },
    cancelTimer: () => clearTimeout(timer),
  }
}
