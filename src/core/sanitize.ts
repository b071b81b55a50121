import DOMPurify, { type Config } from 'dompurify'
import { BuiltInConfiguration } from '@/core/configuration/BuiltInConfiguration'
import { filterBookStyle, filterTextStyle } from '@/core/filterStyle'
import { parseUrl } from '@/core/parseUrl'
import type { SafeMarkup } from '@/core/SafeMarkup'

const forbiddenTags = [
  // "style" would change the whole page, form fields could ask for a password, and a dialog could cover the page.
  ...['style', 'form', 'input', 'textarea', 'select', 'option', 'optgroup', 'datalist', 'button', 'dialog'],
  // This SVG filter can load an image from any URL.
  'feimage',
]
const bookRules: Config = {
  ADD_ATTR: ['epub:type', 'dropcap-dummy', 'target'],
  FORBID_TAGS: forbiddenTags,
  FORBID_ATTR: ['srcset', 'poster', 'background', 'popover'],
}
const defaultRules: Config = { ...bookRules, FORBID_TAGS: [...forbiddenTags, 'source', 'track'] }

/** Matches markup whose attributes must be checked one by one. Most paragraphs need no such check. */
const needsAttributeCheck = /(?:style|src|target|rel)\s*=|<svg/i

const urlAttributes = ['src', 'href', 'xlink:href']
const isLink = (element: Element): boolean => element.localName === 'a'

/**
 * Matches values of SVG attributes, such as `fill`, that can load a file. A backslash can hide one of these functions.
 * Only a reference to another element, "url(#id)", is safe.
 */
const canLoadFile = /\\|url\(\s*[^\s#]|(src|image|image-set)\(/i

// A page that a link opens could replace the application with another page, such as a false sign-in page, if the link
// has `rel="opener"` or names a window of its own in `target`.
const isOpener = /(^|\s)opener(\s|$)/i
const isUnnamedWindow = /^(_blank|_self|_parent|_top)?$/i

/** A blob URL leads to a file on the device and is valid only in this page. */
const isBlobUrl = (url: string): boolean => url.startsWith('blob:')

/** Whether a file is part of the markup or comes from the application's own servers. */
function isOwnUrl(text: string): boolean {
  const url = parseUrl(text)
  if (!url) return false
  const { serverUrl, clientReaderUrl } = BuiltInConfiguration
  const ownOrigins = [document.baseURI, serverUrl, clientReaderUrl].map((base) => parseUrl(base)?.origin)
  return url.protocol === 'data:' || ownOrigins.includes(url.origin)
}

/** Creates a sanitizer that also checks styles, the URLs of images, audio and SVG, and how links open. */
function createStrictPurifier(filterStyle: (text: string) => string) {
  const purifier = DOMPurify(window)
  purifier.addHook('uponSanitizeAttribute', (element, attribute) => {
    const { attrName: name, attrValue: value } = attribute
    if (name === 'style') {
      attribute.attrValue = filterStyle(value)
      attribute.keepAttr = attribute.attrValue !== ''
    } else if (urlAttributes.includes(name) && !isLink(element)) {
      attribute.keepAttr = isOwnUrl(value)
      // DOMPurify itself would remove these URLs.
      attribute.forceKeepAttr = isBlobUrl(value)
    } else if (name === 'target') {
      if (!isUnnamedWindow.test(value)) attribute.attrValue = '_blank'
    } else if (name === 'rel') {
      attribute.keepAttr = !isOpener.test(value)
    } else if (element.localName === 'svg' && ['overflow', 'transform'].includes(name)) {
      // The image could cover other parts of the page.
      attribute.keepAttr = false
    } else if (element instanceof SVGElement && canLoadFile.test(value)) {
      attribute.keepAttr = false
    }
  })
  return purifier
}
const strictPurifier = createStrictPurifier(filterTextStyle)
const strictBookPurifier = createStrictPurifier(filterBookStyle)

/**
 * Removes from markup everything that could run code, ask for input, cover or replace the page, or load files from other
 * servers. Text, emphasis, direction, classes, ids and data attributes stay.
 */
export const sanitize = (markup: string): SafeMarkup =>
  (needsAttributeCheck.test(markup) ? strictPurifier : DOMPurify).sanitize(markup, defaultRules) as SafeMarkup

/** Sanitizes the text of a book. It also keeps the layout styles of the book, and the files of audio elements. */
export const sanitizeBook = (markup: string): SafeMarkup =>
  needsAttributeCheck.test(markup)
    ? (strictBookPurifier.sanitize(markup, bookRules) as SafeMarkup)
    : sanitize(markup)
