import DOMPurify, { type Config } from 'dompurify'

const rules: Config = {
  ADD_ATTR: ['epub:type', 'dropcap-dummy', 'target'],
  // A sheet would restyle the whole page, a form could ask for a password in our name.
  FORBID_TAGS: ['style', 'form'],
}

/** Markup without anything that runs; classes, ids, directions and data attributes stay. */
export const sanitize = (markup: string): string => DOMPurify.sanitize(markup, rules)
