import { getIconUrl } from '@/controls/icons/icons'
import { escapeText } from '@/core/SafeMarkup'
import { localize } from '@/i18n/LocalizationService'

/** Where the book's markup keeps room for the button. */
const place = /<span class="block-pb">\s*<span class="block-pb is-animated"><\/span>\s*<\/span>/
const PLACE = '.block-pb:has(> .block-pb.is-animated:empty)'

const icon = getIconUrl('ico-book-info-read-solid')

function createButton(): string {
  const [title, name] = ['Context.short.play', 'Context.play'].map((key) => escapeText(localize(key)))
  const picture = `<svg class="svg-ico" viewBox="0 0 24 24" aria-hidden="true"><use href="${icon}" xlink:href="${icon}"></use></svg>`
  return `<button type="button" class="paragraph-play-buttons" tabindex="-1" title="${title}" aria-label="${name}"><span class="paragraph-play-button">${picture}</span></button>`
}

/** For cleaned markup: cleaning would take the icon out again. */
export const addPlayButtonToMarkup = (markup: string): string => markup.replace(place, createButton)

/** For a paragraph that is drawn already. */
export function addPlayButtonToElement(paragraph: ParentNode): void {
  const room = paragraph.querySelector(PLACE)
  if (room) room.outerHTML = createButton()
}
