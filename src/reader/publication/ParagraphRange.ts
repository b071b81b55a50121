/** Paragraph ids; the end is not shown. */
export interface ParagraphRange {
  start: string
  end: string
}
