import { escapeAttribute, escapeText } from '../../library/publishing/markedText'
import { asRecord, asText } from '../rest/fields'
import type { SharedCopy } from '../sharing/sharedCopies'
import { renderPage } from './renderPage'

const entities: Record<string, string> = { amp: '&', lt: '<', gt: '>', quot: '"', '#39': "'", nbsp: ' ' }

/** Removes the markup of a text, because it comes from a client and could be unsafe. */
const removeMarkup = (markup: string): string =>
  markup.replace(/<[^<>]*>/g, '').replace(/&(#?\w+);/g, (entity, name: string) => entities[name] ?? entity)

function renderItem({ type, title, content, publication }: SharedCopy['items'][number]): string {
  if (type === 'Section') return `<h2 dir="auto">${escapeText(asText(title))}</h2>`
  const { name, author } = asRecord(publication)
  const source = [author, name].map(asText).filter(Boolean).join(', ')
  return `<blockquote dir="auto">
<p>${escapeText(removeMarkup(asText(content)))}</p>
<footer>${escapeText(source)}</footer>
</blockquote>`
}

/** Renders a shared copy as a page that works without the application. */
export const renderSharedPage = ({ _id, title, description, items }: SharedCopy): string =>
  renderPage(
    asText(title),
    [asText(description)].filter(Boolean),
    `${items.map(renderItem).join('\n')}
<p><a class="button" href="/#/?uri=${escapeAttribute(encodeURIComponent(`/${_id}/`))}">Open in the library</a></p>
`,
  )

/** The page for a link to a compilation that its author no longer shares. */
export const withdrawnPage = renderPage('This compilation is no longer shared', [
  'The person who shared it has stopped sharing it.',
])
