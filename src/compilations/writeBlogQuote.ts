import { escapeText } from '@/core/SafeMarkup'
import { sanitize } from '@/core/sanitize'

export interface BlogQuote {
  direction: string
  language: string
  slug: string
  /** Of the words, and their times; empty without narration. */
  locators: string
  audioOffsets: string
  audio: string
  isVoiced: boolean
  paraNumber: string | number
  /** The quoted markup. */
  html: string
  link: string
  title: string
  author: string
}

const icon = (className: string, path: string): string =>
  `<svg class="${className}" viewBox="0 0 24 24" width="24" height="24"><path d="${path}"/></svg>`

const playButton = `<div class="play-button">${icon('ico-play', 'M8 5v14l11-7z')}${icon('ico-stop', 'M6 5h4v14H6zm8 0h4v14h-4z')}</div>`
const bookIcon = icon('ico-book', 'M5 4h11a3 3 0 0 1 3 3v13H8a3 3 0 0 1-3-3zm3 12a1 1 0 0 0 0 2h9v-2z')
const arrowIcon = icon('ico-arrow', 'M12 5l7 7-1.4 1.4L13 8.8V20h-2V8.8l-4.6 4.6L5 12z')

const writeAttributes = (attributes: Record<string, string | number>): string =>
  Object.entries(attributes)
    .map(([name, value]) => ` ${name}="${escapeText(String(value))}"`)
    .join('')

/** A quote for a blog, with what a page needs to play it. */
export function writeBlogQuote(quote: BlogQuote): string {
  const attributes = writeAttributes({
    dir: quote.direction,
    class: 'play-quote reverse',
    'data-language': quote.language,
    'data-slug': quote.slug,
    'data-locators': quote.locators,
    'data-audio-offsets': quote.audioOffsets,
    'data-audio': quote.audio,
  })
  const text = `<div class="quote-text"${writeAttributes({ 'data-para-number': quote.paraNumber })}><div>${sanitize(quote.html)}</div></div>`
  const source = escapeText([quote.title, quote.author].filter(Boolean).join(', '))
  const link = `<a class="floating-link"${writeAttributes({ href: quote.link })}><span>${bookIcon}${source}</span><span>Open book${arrowIcon}</span></a>`
  const start = quote.isVoiced ? playButton : '<div class="spacer-block"></div>'
  return `<div${attributes}>${text}<div class="quote-meta">${start}${link}</div></div>`
}
