import { iconAddress } from '@/controls/icons/icons'

/** Where the book's markup keeps room for the button. */
const place = /<span class="block-pb">\s*<span class="block-pb is-animated"><\/span>\s*<\/span>/
const PLACE = '.block-pb:has(> .block-pb.is-animated:empty)'

const icon = iconAddress('ico-book-info-read-solid')
const button = `<span class="paragraph-play-buttons" title="Play"><span class="paragraph-play-button"><svg class="svg-ico" viewBox="0 0 24 24"><use href="${icon}" xlink:href="${icon}"></use></svg></span></span>`

/** For cleaned markup: cleaning would take the icon out again. */
export const withPlayButton = (markup: string): string => markup.replace(place, button)

/** For a paragraph that is drawn already. */
export function drawPlayButton(paragraph: ParentNode): void {
  const room = paragraph.querySelector(PLACE)
  if (room) room.outerHTML = button
}
