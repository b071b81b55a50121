import { iconAddress } from '@/controls/icons/icons'

const PLACE = 'span.block-pb:has(> span.block-pb.is-animated:only-child:empty)'

const icon = iconAddress('ico-book-info-read-solid')
const button = document.createElement('template')
button.innerHTML = `<span class="paragraph-play-buttons" title="Play"><span class="paragraph-play-button"><svg class="svg-ico" viewBox="0 0 24 24"><use href="${icon}" xlink:href="${icon}"></use></svg></span></span>`

/** Puts the play button into a drawn paragraph, where the book's markup keeps a place for it. */
export function drawPlayButton(paragraph: ParentNode): void {
  paragraph.querySelector(PLACE)?.replaceWith(button.content.cloneNode(true))
}
