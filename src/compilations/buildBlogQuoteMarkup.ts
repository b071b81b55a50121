import { escapeText } from '@/core/SafeMarkup'
import { sanitize } from '@/core/sanitize'

export interface BlogQuote {
  direction: string
  language: string
  slug: string
  /** The locators of the words. If the paragraph is not narrated, this is "", like `audioOffsets` and `audio`. */
  locators: string
  /** The start and end times of the words in ms, for example "0-300,300-650,". */
  audioOffsets: string
  /** The URL of the audio. */
  audio: string
  isNarrated: boolean
  paraNumber: string | number
  /** The quoted text as markup. */
  html: string
  link: string
  title: string
  author: string
}

const createIconMarkup = (className: string, path: string): string =>
  `<svg class="${className}" viewBox="0 0 24 24" width="24" height="24"><path d="${path}"/></svg>`

const playButton = `<div class="play-button">${createIconMarkup('ico-play', 'M8 5v14l11-7z')}${createIconMarkup('ico-stop', 'M6 5h4v14H6zm8 0h4v14h-4z')}</div>`
const bookIcon = createIconMarkup(
  'ico-book',
  'M5 4h11a3 3 0 0 1 3 3v13H8a3 3 0 0 1-3-3zm3 12a1 1 0 0 0 0 2h9v-2z',
)
const arrowIcon = createIconMarkup('ico-arrow', 'M12 5l7 7-1.4 1.4L13 8.8V20h-2V8.8l-4.6 4.6L5 12z')

const formatAttributes = (attributes: Record<string, string | number>): string =>
  Object.entries(attributes)
    .map(([name, value]) => ` ${name}="${escapeText(String(value))}"`)
    .join('')

/** Returns the markup of a quote for a blog. It contains the data that the blog needs to play the narration. */
export function buildBlogQuoteMarkup(quote: BlogQuote): string {
  const attributes = formatAttributes({
    dir: quote.direction,
    class: 'play-quote reverse',
    'data-language': quote.language,
    'data-slug': quote.slug,
    'data-locators': quote.locators,
    'data-audio-offsets': quote.audioOffsets,
    'data-audio': quote.audio,
  })
  const text = `<div class="quote-text"${formatAttributes({ 'data-para-number': quote.paraNumber })}><div>${sanitize(quote.html)}</div></div>`
  const source = escapeText([quote.title, quote.author].filter(Boolean).join(', '))
  const link = `<a class="floating-link"${formatAttributes({ href: quote.link })}><span>${bookIcon}${source}</span><span>Open book${arrowIcon}</span></a>`
  const playButtonOrSpace = quote.isNarrated ? playButton : '<div class="spacer-block"></div>'
  return `<div${attributes}>${text}<div class="quote-meta">${playButtonOrSpace}${link}</div></div>`
}
