import { parseUrlQuery } from '@/core/utilities/parseUrlQuery'

const afterQuestionMark = (text: string): string => text.replace(/^[^?]*\??/, '')

/** Texts are also worked on where there is no page. */
const pageAddress = (): string => (typeof location === 'undefined' ? '' : location.href)

/** The parameters of a page address, both before its hash part and inside it, where they win. */
export function getPageQuery(address = pageAddress()): Record<string, string> {
  const [page = '', ...route] = address.split('#')
  return { ...parseUrlQuery(afterQuestionMark(page)), ...parseUrlQuery(afterQuestionMark(route.join('#'))) }
}
