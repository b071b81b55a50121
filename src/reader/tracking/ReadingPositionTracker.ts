import { getLogger } from '@/core/logging/Logger'
import type { AppStore } from '@/core/readerStore'
import { InTextLocator, type InTextRangeLocator, type PublicationLocator } from '@/reader/text/LocatorModel'
import { extractContent } from '@/reader/text/paragraphText'
import { collectWordsStableOffsets, countStableLength, type OffsetPair } from '@/reader/text/stableOffsets'
import { getWordsCount } from '@/reader/tracking/getWordsCount'

interface TrackedBook {
  bookId: string
  publicationType: string
}

type ReadRanges = Readonly<Record<string, InTextRangeLocator[]>>

/** In ms per character, including punctuation. */
const TIME_PER_CHARACTER = 60

const logger = getLogger('PositionTracker')

const isUnread = ([start, end]: OffsetPair, ranges: InTextRangeLocator[]): boolean =>
  ranges.every(
    ({ startLocator, endLocator }) =>
      end <= startLocator.logicalCharOffset || start >= endLocator.logicalCharOffset,
  )

/**
 * The estimated position of a user who reads without narration. It moves through the unread words of the book, from
 * paragraph to paragraph: `PositionTracker` decides when. "Next" always means the next unread word or paragraph.
 */
export class ReadingPositionTracker {
  position = new InTextLocator(0, 0)
  /** Where the user began to read the current paragraph. */
  startPosition = this.position
  wordsCountInPara = 0
  /** Start and end of each unread word in the current paragraph. White space is not counted. */
  private words: OffsetPair[] = []
  private currentWordIndex = 0
  private contentStableLength = 0

  constructor(
    private readonly store: AppStore,
    private readonly book: TrackedBook,
  ) {}

  get currentWord(): OffsetPair | undefined {
    return this.words[this.currentWordIndex]
  }

  /** Returns the time, in ms, that the user probably needs for the current word. */
  getReadWordTime(): number {
    const [start, end] = this.currentWord ?? [0, 0]
    return (end - start) * TIME_PER_CHARACTER
  }

  /** Whether the current word is the last unread one of its paragraph. */
  isLast(): boolean {
    return this.currentWordIndex >= this.words.length - 1
  }

  /** Moves the position to the end of the current word, and makes the next word the current one. */
  setNextWord(): void {
    this.moveToOffset(this.currentWord?.[1] ?? this.position.logicalCharOffset)
    this.currentWordIndex += 1
  }

  moveToParagraphEnd(): void {
    this.moveToOffset(this.contentStableLength)
  }

  /** Starts a paragraph at its first unread word after the position. Returns false if there is none. */
  fillParagraphData({ paragraphId, logicalCharOffset }: InTextLocator, ranges: ReadRanges): boolean {
    const paragraph = document.getElementById(`para_${paragraphId}`)
    const text = paragraph ? extractContent(paragraph) : ''
    const read = ranges[`para_${paragraphId}`] ?? []
    this.words = collectWordsStableOffsets(text).filter((word) => isUnread(word, read))
    this.currentWordIndex = this.words.findIndex(([start]) => start >= logicalCharOffset)
    if (!this.currentWord) {
      logger.warn(`Get error on fill paragraph data error: nothing is left to read in ${paragraphId}`)
      return false
    }
    this.position = new InTextLocator(paragraphId, this.currentWord[0])
    this.startPosition = this.position
    this.wordsCountInPara = getWordsCount(paragraph)
    this.contentStableLength = countStableLength(text)
    return true
  }

  /** Starts the paragraph after the current one. Returns false if there is none in the rendered text. */
  setNextPara(ranges: ReadRanges): boolean {
    const next = this.findNextParagraph(this.position.prefixedParagraphId)
    return next !== null && this.fillParagraphData(next, ranges)
  }

  /**
   * Despite its name, returns where to begin: at the given position if its paragraph is unread, or else at the start of
   * the next paragraph. Returns null if there is none in the rendered text.
   */
  getLastReadLocator(locator: PublicationLocator): InTextLocator | null {
    if (!(locator instanceof InTextLocator)) return null
    const { prefixedParagraphId } = locator
    return this.updateHighlightAndCheckUnread(prefixedParagraphId)
      ? locator
      : this.findNextParagraph(prefixedParagraphId)
  }

  private findNextParagraph(paraId: string): InTextLocator | null {
    const getNext = this.store.getters['PublicationStore/getNextParaId']
    for (let next = getNext(paraId); next && document.getElementById(next); next = getNext(next)) {
      if (this.updateHighlightAndCheckUnread(next)) return new InTextLocator(next, 0)
    }
    return null
  }

  /** Returns whether a paragraph has text that is unread. Also updates the highlight that shows read paragraphs. */
  private updateHighlightAndCheckUnread(paraId: string): boolean {
    const { bookId, publicationType } = this.book
    const isRead = this.store.getters['ProgressStore/isReadParagraph'](publicationType, bookId, paraId)
    void this.store.dispatch('ProgressStore/applyParaHighlightIfNeed', { paraId, isRead })
    const paragraph = document.getElementById(paraId)
    return !isRead && paragraph !== null && extractContent(paragraph).trim() !== ''
  }

  private moveToOffset(offset: number): void {
    this.position = new InTextLocator(this.position.paragraphId, offset)
  }
}
