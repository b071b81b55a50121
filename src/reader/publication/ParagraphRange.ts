/** The paragraphs that a preview shows: from the id `start` up to the id `end`, which is excluded. */
export interface ParagraphRange {
  start: string
  end: string
}
