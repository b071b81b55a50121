import type Quill from 'quill'
import { localize } from '@/i18n/LocalizationService'

/** In ms: the editor places its bar first. */
const PLACING_DELAY = 50

const readPixels = (value: string): number => Number.parseFloat(value) || 0

/** Keeps the bar in which the address of a link is read and changed inside the text area, with words of ours. */
export function createLinkBar(editor: Quill): { follow(isLinkShown: boolean): void; release(): void } {
  const bar = editor.container.querySelector<HTMLElement>('.ql-tooltip')
  const action = bar?.querySelector<HTMLElement>('.ql-action')
  let timer: ReturnType<typeof setTimeout> | undefined

  bar?.setAttribute('data-label', 'Link:')
  bar?.querySelector('.ql-remove')?.setAttribute('data-action', 'Remove')
  bar?.querySelector('input')?.removeAttribute('data-link')

  function place(): void {
    if (!bar || bar.classList.contains('ql-hidden')) return
    bar.style.opacity = '0'
    const { paddingLeft, paddingTop } = getComputedStyle(editor.root)
    const padding = readPixels(paddingLeft)
    const room = editor.root.clientWidth - bar.offsetWidth
    if (bar.offsetLeft < 0) bar.style.left = `${padding}px`
    else if (bar.offsetLeft > room) bar.style.left = `${Math.max(room / 2, room - padding)}px`
    if (bar.offsetTop < 0) bar.style.top = `${bar.offsetHeight + readPixels(paddingTop)}px`
    bar.style.opacity = '1'
    bar.scrollIntoView({ block: 'nearest', behavior: 'smooth' })
  }

  return {
    /** A shown link can be edited, a new address saved. */
    follow(isLinkShown) {
      action?.setAttribute('data-action', localize(isLinkShown ? 'Edit' : 'Save'))
      if (!bar) return
      bar.style.marginTop = ''
      clearTimeout(timer)
      if (bar.classList.contains('ql-hidden')) bar.removeAttribute('style')
      else timer = setTimeout(place, PLACING_DELAY)
    },
    release: () => clearTimeout(timer),
  }
}
