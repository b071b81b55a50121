import { isNotNil } from 'es-toolkit'
import MiniSearch, { type Query } from 'minisearch'
import type { BookEntry } from '../../library/publishing/Publication'
import { getTextWords, type TextWord } from './getTextWords'
import type { ParsedQuery } from './parseQuery'
import type { PublishedParagraph } from './readPublishedParagraphs'
import { getQueryTerms, getTextTerms, normalizeWord, splitWords } from './terms'

/** What a search has found in one book. */
export interface BookMatches {
  book: BookEntry
  /** The matching paragraphs, in the order of the book. */
  paragraphs: PublishedParagraph[]
  relevance: number
  /**
   * Whether the book contains all words as the user has entered them, not only other forms of them. Phrases need no
   * check, because they are only found as they were entered.
   */
  hasExactWords: boolean
  /** All forms of the searched words that occur in the book, as they are written there. */
  standAloneWords: string[]
  /** The searched phrases, as they are written in the book. */
  quotes: string[]
}

interface IndexedBook {
  book: BookEntry
  paragraphs: PublishedParagraph[]
  /**
   * The words of the book that are found with a term, by this term. In the inner map, the key is the word in lower
   * case, and the value is the word as it is written in the book.
   */
  writtenWords: Map<string, Map<string, string>>
  normalizedWords: Set<string>
}

/** Makes MiniSearch use the terms of a query as they are. By default, it would process them like the text of a book. */
const searchOptions = { tokenize: (text: string) => [text], processTerm: (term: string) => term }

/** Finds all occurrences of a phrase in a text. Returns the words of each one. */
export function findPhraseMatches(words: TextWord[], normalizedPhrase: string[]): TextWord[][] {
  const matches: TextWord[][] = []
  for (let start = 0; start + normalizedPhrase.length <= words.length; start += 1) {
    if (normalizedPhrase.every((word, index) => words[start + index]?.normalized === word)) {
      matches.push(words.slice(start, start + normalizedPhrase.length))
    }
  }
  return matches
}

/** A full-text index of the books in one language. */
export class TextIndex {
  private readonly indexedBooks = new Map<string, IndexedBook>()
  /** The results of `getTextTerms`, by word. They are cached, because finding the stem of a word is slow. */
  private readonly cachedTerms = new Map<string, string[]>()
  private readonly index: MiniSearch<PublishedParagraph>

  constructor(readonly language: string) {
    this.index = new MiniSearch<PublishedParagraph>({
      fields: ['text'],
      tokenize: (text) => splitWords(text, language),
      processTerm: (word) => this.getTextTerms(word),
    })
  }

  /** Returns the terms for a word of a search. */
  getQueryTerms(word: string): string[] {
    return getQueryTerms(word, this.language)
  }

  /** Returns the terms under which a word of a book is found. */
  getTextTerms(word: string): string[] {
    let terms = this.cachedTerms.get(word)
    if (!terms) {
      terms = getTextTerms(word, this.language)
      this.cachedTerms.set(word, terms)
    }
    return terms
  }

  hasBook(publicationId: string): boolean {
    return this.indexedBooks.has(publicationId)
  }

  addBook(book: BookEntry, paragraphs: PublishedParagraph[]): void {
    const writtenWords: IndexedBook['writtenWords'] = new Map()
    const normalizedWords = new Set<string>()
    for (const { text } of paragraphs) {
      for (const { word, normalized, wholeWord } of getTextWords(text, this.language)) {
        normalizedWords.add(normalized)
        const key = wholeWord.toLowerCase()
        for (const term of this.getTextTerms(word)) {
          const wordsOfTerm = writtenWords.get(term) ?? new Map<string, string>()
          if (!wordsOfTerm.has(key)) wordsOfTerm.set(key, wholeWord)
          writtenWords.set(term, wordsOfTerm)
        }
      }
    }
    this.indexedBooks.set(book.id, { book, paragraphs, writtenWords, normalizedWords })
    this.index.addAll(paragraphs)
  }

  removeBook(publicationId: string): void {
    const indexed = this.indexedBooks.get(publicationId)
    if (!indexed) return
    this.index.discardAll(indexed.paragraphs.map(({ id }) => id))
    this.indexedBooks.delete(publicationId)
  }

  /** Finds the paragraphs that contain all words and phrases. `isSearched` limits the search to some of the books. */
  search({ words, phrases }: ParsedQuery, isSearched: (book: BookEntry) => boolean): BookMatches[] {
    const termsByWord = [...words, ...phrases.flat()].map((word) => this.getQueryTerms(word))
    const query: Query = {
      combineWith: 'AND',
      queries: termsByWord.map((terms) => ({ combineWith: 'OR', queries: terms })),
    }
    const results = this.index.search(query, searchOptions)
    const scores = new Map(results.map(({ id, score }) => [id as string, score]))
    return [...this.indexedBooks.values()]
      .filter(({ book }) => isSearched(book))
      .map((indexed) => this.findMatchesInBook(indexed, { words, phrases }, scores))
      .filter(isNotNil)
  }

  /**
   * `scores` contains the paragraphs with all words, by id. They match if the words of each phrase also follow each
   * other there.
   */
  private findMatchesInBook(
    { book, paragraphs, writtenWords, normalizedWords }: IndexedBook,
    { words, phrases }: ParsedQuery,
    scores: Map<string, number>,
  ): BookMatches | undefined {
    const normalizedPhrases = phrases.map((phrase) => phrase.map(normalizeWord))
    const quotes = new Map<string, string>()
    const matching: PublishedParagraph[] = []
    for (const paragraph of paragraphs) {
      if (!scores.has(paragraph.id)) continue
      const hasAllPhrases = this.collectQuotes(paragraph.text, normalizedPhrases, quotes)
      if (hasAllPhrases) matching.push(paragraph)
    }
    if (!matching.length) return undefined
    const standAloneWords = words.flatMap((word) =>
      this.getQueryTerms(word).flatMap((term) => [...(writtenWords.get(term)?.values() ?? [])]),
    )
    return {
      book,
      paragraphs: matching,
      relevance: Math.max(...matching.map(({ id }) => scores.get(id) ?? 0)),
      hasExactWords: words.every((word) => normalizedWords.has(normalizeWord(word))),
      standAloneWords: [...new Set(standAloneWords)],
      quotes: [...quotes.values()],
    }
  }

  /**
   * Returns whether the text contains all phrases. Adds them to `quotes` as they are written in the text, with their
   * lower-case form as the key.
   */
  private collectQuotes(text: string, phrases: string[][], quotes: Map<string, string>): boolean {
    if (!phrases.length) return true
    const words = getTextWords(text, this.language)
    return phrases.every((phrase) => {
      const matches = findPhraseMatches(words, phrase)
      for (const match of matches) {
        const quote = match
          // The parts of a word such as "well-known" start at the same offset.
          .filter(({ start }, index) => start !== match[index - 1]?.start)
          .map(({ wholeWord }) => wholeWord)
          .join(' ')
        if (!quotes.has(quote.toLowerCase())) quotes.set(quote.toLowerCase(), quote)
      }
      return matches.length > 0
    })
  }
}
