import { sanitize } from '@/core/sanitize'

/** Word spans hold plain text only. They are made again where they are needed: without them cleaning is far faster. */
const wordSpan = /<span(?=\s)[^>]*\sdata-wi=[^>]*>([^<]*)<\/span>/g

export const cleanParagraphMarkup = (markup: string): string => sanitize(markup.replace(wordSpan, '$1'))
