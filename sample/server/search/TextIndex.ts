import MiniSearch, { type Query } from 'minisearch'
import type { BookEntry } from '../../library/publishing/Publication'
import type { ParsedQuery } from './parseQuery'
import type { PublishedParagraph } from './readPublishedParagraphs'
import { normalizeWord, splitWords, getQueryTerms, getTextTerms } from './terms'
import { getTextWords, type TextWord } from './getTextWords'

/** The found paragraphs of a book, in its order. */
export interface BookMatches {
  book: BookEntry
  paragraphs: PublishedParagraph[]
  relevance: number
  /** Whether the book holds all words just as they were typed. */
  hasExactWords: boolean
  /** The words as the book writes them. */
  standAloneWords: string[]
  quotes: string[]
}

interface Part {
  book: BookEntry
  paragraphs: PublishedParagraph[]
  /** How the book writes the words of a term, by their small letters. */
  forms: Map<string, Map<string, string>>
  words: Set<string>
}

const asGiven = { tokenize: (text: string) => [text], processTerm: (term: string) => term }

/** Where the words of a phrase follow each other. */
export function findPhrase(words: TextWord[], phrase: string[]): TextWord[][] {
  const found: TextWord[][] = []
  for (let at = 0; at + phrase.length <= words.length; at += 1) {
    if (phrase.every((word, index) => words[at + index]?.normalized === word)) {
      found.push(words.slice(at, at + phrase.length))
    }
  }
  return found
}

/** The texts of all works in one language, a part for each publication. */
export class TextIndex {
  private readonly parts = new Map<string, Part>()
  private readonly knownTerms = new Map<string, string[]>()
  private readonly index: MiniSearch<PublishedParagraph>

  constructor(readonly language: string) {
    this.index = new MiniSearch<PublishedParagraph>({
      fields: ['text'],
      tokenize: (text) => splitWords(text, language),
      processTerm: (word) => this.getTextTerms(word),
    })
  }

  /** Of a word that is searched for. */
  getQueryTerms(word: string): string[] {
    return getQueryTerms(word, this.language)
  }

  /** Of a word that stands in a text. */
  getTextTerms(word: string): string[] {
    let terms = this.knownTerms.get(word)
    if (!terms) this.knownTerms.set(word, (terms = getTextTerms(word, this.language)))
    return terms
  }

  has(publicationId: string): boolean {
    return this.parts.has(publicationId)
  }

  add(book: BookEntry, paragraphs: PublishedParagraph[]): void {
    const forms: Part['forms'] = new Map()
    const words = new Set<string>()
    for (const { text } of paragraphs) {
      for (const { word, normalized: folded, wholeWord: form } of getTextWords(text, this.language)) {
        words.add(folded)
        for (const term of this.getTextTerms(word)) {
          const known = forms.get(term) ?? new Map<string, string>()
          if (!known.has(form.toLowerCase())) forms.set(term, known.set(form.toLowerCase(), form))
        }
      }
    }
    this.parts.set(book.id, { book, paragraphs, forms, words })
    this.index.addAll(paragraphs)
  }

  remove(publicationId: string): void {
    const part = this.parts.get(publicationId)
    if (!part) return
    this.index.discardAll(part.paragraphs.map(({ id }) => id))
    this.parts.delete(publicationId)
  }

  search({ words, phrases }: ParsedQuery, isSearched: (book: BookEntry) => boolean): BookMatches[] {
    const terms = [...words, ...phrases.flat()].map((word) => this.getQueryTerms(word))
    const query: Query = {
      combineWith: 'AND',
      queries: terms.map((queries) => ({ combineWith: 'OR', queries })),
    }
    const scores = new Map(this.index.search(query, asGiven).map(({ id, score }) => [id as string, score]))
    const foldedPhrases = phrases.map((phrase) => phrase.map(normalizeWord))
    return [...this.parts.values()].flatMap(({ book, paragraphs, forms, words: written }) => {
      if (!isSearched(book)) return []
      const quotes = new Map<string, string>()
      const found = paragraphs.filter(
        ({ id, text }) => scores.has(id) && this.holdsPhrases(text, foldedPhrases, quotes),
      )
      if (!found.length) return []
      const relevance = Math.max(...found.map(({ id }) => scores.get(id) ?? 0))
      const wordForms = words.flatMap((word) =>
        this.getQueryTerms(word).flatMap((term) => [...(forms.get(term)?.values() ?? [])]),
      )
      return [
        {
          book,
          paragraphs: found,
          relevance,
          hasExactWords: words.every((word) => written.has(normalizeWord(word))),
          standAloneWords: [...new Set(wordForms)],
          quotes: [...quotes.values()],
        },
      ]
    })
  }

  /** Collects on the way how the phrases are written. */
  private holdsPhrases(text: string, phrases: string[][], quotes: Map<string, string>): boolean {
    if (!phrases.length) return true
    const words = getTextWords(text, this.language)
    return phrases
      .map((phrase) => findPhrase(words, phrase))
      .every((places) => {
        for (const place of places) {
          const quote = place
            .filter(({ start }, index) => start !== place[index - 1]?.start)
            .map(({ wholeWord: form }) => form)
            .join(' ')
          if (!quotes.has(quote.toLowerCase())) quotes.set(quote.toLowerCase(), quote)
        }
        return places.length > 0
      })
  }
}
