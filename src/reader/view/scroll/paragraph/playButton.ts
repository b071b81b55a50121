import { getIconUrl } from '@/controls/icons/icons'
import { escapeText, type SafeMarkup } from '@/core/SafeMarkup'
import { localize } from '@/i18n/LocalizationService'

// Both match the placeholder for the play button: the first in the markup of a paragraph, the second in its element.
const placeholderPattern = /<span class="block-pb">\s*<span class="block-pb is-animated"><\/span>\s*<\/span>/
const PLACEHOLDER_SELECTOR = '.block-pb:has(> .block-pb.is-animated:empty)'

const iconUrl = getIconUrl('ico-book-info-read-solid')

function createPlayButtonMarkup(): string {
  const [title, label] = ['Context.short.play', 'Context.play'].map((key) => escapeText(localize(key)))
  const icon = `<svg class="svg-ico" viewBox="0 0 24 24" aria-hidden="true"><use href="${iconUrl}" xlink:href="${iconUrl}"></use></svg>`
  return `<button type="button" class="paragraph-play-buttons" tabindex="-1" title="${title}" aria-label="${label}"><span class="paragraph-play-button">${icon}</span></button>`
}

/** Adds the play button to sanitized markup. Sanitizing the result would remove the icon of the button. */
export const addPlayButtonToMarkup = (markup: SafeMarkup): SafeMarkup =>
  markup.replace(placeholderPattern, createPlayButtonMarkup) as SafeMarkup

/** Adds the play button to a paragraph that is already rendered, unless it has one. */
export function addPlayButtonToElement(paragraph: ParentNode): void {
  const placeholder = paragraph.querySelector(PLACEHOLDER_SELECTOR)
  if (placeholder) placeholder.outerHTML = createPlayButtonMarkup()
}
