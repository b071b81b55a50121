import DOMPurify, { type Config } from 'dompurify'
import { BuiltInConfiguration } from '@/core/configuration/BuiltInConfiguration'
import { filterBookStyle, filterTextStyle } from '@/core/filterStyle'
import { parseUrl } from '@/core/parseUrl'

const notInBooks = [
  // A sheet would restyle the whole page, a field could ask for a password in our name, a dialog lies over the page.
  ...['style', 'form', 'input', 'textarea', 'select', 'option', 'optgroup', 'datalist', 'button', 'dialog'],
  // Filled from any address.
  'feimage',
]
const bookRules: Config = {
  ADD_ATTR: ['epub:type', 'dropcap-dummy', 'target'],
  FORBID_TAGS: notInBooks,
  FORBID_ATTR: ['srcset', 'poster', 'background', 'popover'],
}
const rules: Config = { ...bookRules, FORBID_TAGS: [...notInBooks, 'source', 'track'] }

/** What asks for a closer look; most paragraphs have none of it. */
const hasStyleOrMedia = /(?:style|src)\s*=|<svg/i

const media = ['src', 'href', 'xlink:href']
const isLink = (element: Element): boolean => element.localName === 'a'

/** Those of files on the device stand for nothing elsewhere. */
const isOnDevice = (address: string): boolean => address.startsWith('blob:')

function isOwnAddress(address: string): boolean {
  const url = parseUrl(address)
  if (!url) return false
  const { serverUrl, clientReaderUrl } = BuiltInConfiguration
  const own = [document.baseURI, serverUrl, clientReaderUrl].map((base) => parseUrl(base)?.origin)
  return url.protocol === 'data:' || own.includes(url.origin)
}

function lookClosely(keepStyle: (text: string) => string) {
  const purifier = DOMPurify(window)
  purifier.addHook('uponSanitizeAttribute', (element, attribute) => {
    const { attrName: name, attrValue: value } = attribute
    if (name === 'style') {
      attribute.attrValue = keepStyle(value)
      attribute.keepAttr = attribute.attrValue !== ''
    } else if (media.includes(name) && !isLink(element)) {
      attribute.keepAttr = isOwnAddress(value)
      attribute.forceKeepAttr = isOnDevice(value)
    } else if (element.localName === 'svg' && ['overflow', 'transform'].includes(name)) {
      attribute.keepAttr = false
    } else if (/url\(\s*[^\s#]/i.test(value)) {
      attribute.keepAttr = false
    }
  })
  return purifier
}
const closely = lookClosely(filterTextStyle)
const closelyInBooks = lookClosely(filterBookStyle)

/**
 * Markup of others keeps its words, emphasis, direction and classes, ids and data attributes. Nothing in it runs, asks,
 * or covers the page, and what it shows comes from our own addresses.
 */
export const sanitize = (markup: string): string =>
  (hasStyleOrMedia.test(markup) ? closely : DOMPurify).sanitize(markup, rules)

/** The text of books also keeps how its files place things, and sounds that name several files. */
export const sanitizeBook = (markup: string): string =>
  hasStyleOrMedia.test(markup) ? closelyInBooks.sanitize(markup, bookRules) : sanitize(markup)
