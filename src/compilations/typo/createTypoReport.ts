import type { InTextRangeLocator } from '@/reader/text/LocatorModel'

/** The selected text. If it is short, the words before and after it are included. */
interface SelectedText {
  prevText?: string
  text: string
  nextText?: string
}

interface ReportParts {
  userId: string
  serviceInfo: { version: string; buildNumber?: string | number }
  bookId: string
  bookMeta: { name?: string; version?: string }
  /** The link for the editors: the selected text in YRN, the book markup system. */
  yrnLink: string
  description: string
  selectedText: SelectedText
  range: InTextRangeLocator
  paraNum: string
  /** The link to the selected text in the reader. */
  paraLink: string
}

/** Creates the data that is sent to the server, which prescribes its fields and their order. */
export function createTypoReport({ serviceInfo, bookMeta, selectedText, range, ...parts }: ReportParts) {
  const { prevText = '', text, nextText = '' } = selectedText
  return {
    userId: parts.userId,
    version: serviceInfo.version,
    buildNumber: serviceInfo.buildNumber,
    bookId: parts.bookId,
    bookTitle: bookMeta.name,
    bookVersion: bookMeta.version ?? '',
    yrnLink: parts.yrnLink,
    description: parts.description.trim(),
    prevText,
    nextText,
    text,
    paragraphId: range.startLocator.prefixedParagraphId,
    paragraphNumber: parts.paraNum,
    paragraphLink: parts.paraLink,
    range: range.serialize(),
    timestamp: Date.now(),
    fullText: `${prevText} ${text} ${nextText}`,
  }
}
