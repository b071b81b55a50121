import { readFileSync } from 'node:fs'
import { join, resolve } from 'node:path'
import type { Question } from '../state/SampleState'

/** The texts about an author or genre. */
export interface ProfileTexts {
  slug: string
  name: string
  shortDescription: string
  faq: Question[]
  /** Only authors have a life period and a biography. */
  lifePeriod?: string
  biography?: string
}

interface Category {
  category: string
  image: string
  description: string
  quotes: { quote: string; author: string; work: string }[]
}

interface LibrarySet {
  id: string
  name: string
  description: string
  category: string
  publicationIds: string[]
}

interface Introduction {
  publicationId: string
  briefIntroduction: string
  aboutAuthor: string
  FAQ: Question[]
}

export interface VocabularyQuestion {
  level: number
  question: string
  answer: string
  incorrectAnswers: string[]
}

const folder = resolve(import.meta.dirname, '../../library')
const readJson = <T>(name: string): T => JSON.parse(readFileSync(join(folder, name), 'utf8')) as T

/** The data of the sample library that is not part of a publication, such as descriptions and vocabulary questions. */
export const LibraryTexts = {
  authors: readJson<ProfileTexts[]>('authors.json'),
  genres: readJson<ProfileTexts[]>('genres.json'),
  categories: readJson<Category[]>('categories.json'),
  introductions: readJson<Introduction[]>('introductions.json'),
  vocabulary: readJson<VocabularyQuestion[]>('vocabulary.json'),
  ...readJson<{ newBooks: string[]; librarySets: LibrarySet[] }>('shelves.json'),
}
