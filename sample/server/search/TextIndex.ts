import MiniSearch, { type Query } from 'minisearch'
import type { BookEntry } from '../../library/publishing/Publication'
import type { ParsedQuery } from './parseQuery'
import type { Paragraph } from './readParagraphs'
import { foldWord, splitWords, termsOf, textTermsOf } from './terms'
import { textWords, type TextWord } from './textWords'

/** The found paragraphs of a book, in its order. */
export interface BookFinds {
  book: BookEntry
  paragraphs: Paragraph[]
  relevance: number
  /** Whether the book holds all words just as they were typed. */
  isTyped: boolean
  /** The words as the book writes them. */
  standAloneWords: string[]
  quotes: string[]
}

interface Part {
  book: BookEntry
  paragraphs: Paragraph[]
  /** How the book writes the words of a term, by their small letters. */
  forms: Map<string, Map<string, string>>
  words: Set<string>
}

const asGiven = { tokenize: (text: string) => [text], processTerm: (term: string) => term }

/** Where the words of a phrase follow each other. */
export function findPhrase(words: TextWord[], phrase: string[]): TextWord[][] {
  const found: TextWord[][] = []
  for (let at = 0; at + phrase.length <= words.length; at += 1) {
    if (phrase.every((word, index) => words[at + index]?.folded === word)) {
      found.push(words.slice(at, at + phrase.length))
    }
  }
  return found
}

/** The texts of all works in one language, a part for each publication. */
export class TextIndex {
  private readonly parts = new Map<string, Part>()
  private readonly knownTerms = new Map<string, string[]>()
  private readonly index: MiniSearch<Paragraph>

  constructor(readonly language: string) {
    this.index = new MiniSearch<Paragraph>({
      fields: ['text'],
      tokenize: (text) => splitWords(text, language),
      processTerm: (word) => this.textTermsOf(word),
    })
  }

  /** Of a word that is searched for. */
  termsOf(word: string): string[] {
    return termsOf(word, this.language)
  }

  /** Of a word that stands in a text. */
  textTermsOf(word: string): string[] {
    let terms = this.knownTerms.get(word)
    if (!terms) this.knownTerms.set(word, (terms = textTermsOf(word, this.language)))
    return terms
  }

  has(publicationId: string): boolean {
    return this.parts.has(publicationId)
  }

  add(book: BookEntry, paragraphs: Paragraph[]): void {
    const forms: Part['forms'] = new Map()
    const words = new Set<string>()
    for (const { text } of paragraphs) {
      for (const { word, folded, form } of textWords(text, this.language)) {
        words.add(folded)
        for (const term of this.textTermsOf(word)) {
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

  search({ words, phrases }: ParsedQuery, isSearched: (book: BookEntry) => boolean): BookFinds[] {
    const terms = [...words, ...phrases.flat()].map((word) => this.termsOf(word))
    const query: Query = {
      combineWith: 'AND',
      queries: terms.map((queries) => ({ combineWith: 'OR', queries })),
    }
    const scores = new Map(this.index.search(query, asGiven).map(({ id, score }) => [id as string, score]))
    const foldedPhrases = phrases.map((phrase) => phrase.map(foldWord))
    return [...this.parts.values()].flatMap(({ book, paragraphs, forms, words: written }) => {
      if (!isSearched(book)) return []
      const quotes = new Map<string, string>()
      const found = paragraphs.filter(
        ({ id, text }) => scores.has(id) && this.holdsPhrases(text, foldedPhrases, quotes),
      )
      if (!found.length) return []
      const relevance = Math.max(...found.map(({ id }) => scores.get(id) ?? 0))
      const wordForms = words.flatMap((word) =>
        this.termsOf(word).flatMap((term) => [...(forms.get(term)?.values() ?? [])]),
      )
      return [
        {
          book,
          paragraphs: found,
          relevance,
          isTyped: words.every((word) => written.has(foldWord(word))),
          standAloneWords: [...new Set(wordForms)],
          quotes: [...quotes.values()],
        },
      ]
    })
  }

  /** Collects on the way how the phrases are written. */
  private holdsPhrases(text: string, phrases: string[][], quotes: Map<string, string>): boolean {
    if (!phrases.length) return true
    const words = textWords(text, this.language)
    return phrases
      .map((phrase) => findPhrase(words, phrase))
      .every((places) => {
        for (const place of places) {
          const quote = place
            .filter(({ start }, index) => start !== place[index - 1]?.start)
            .map(({ form }) => form)
            .join(' ')
          if (!quotes.has(quote.toLowerCase())) quotes.set(quote.toLowerCase(), quote)
        }
        return places.length > 0
      })
  }
}
