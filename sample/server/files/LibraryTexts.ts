import { readFileSync } from 'node:fs'
import { join, resolve } from 'node:path'

interface Question {
  question: string
  answer: string
}

interface Profile {
  slug: string
  name: string
  shortDescription: string
  faq: Question[]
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
  authors: readJson<(Profile & { lifePeriod: string; biography: string })[]>('authors.json'),
  genres: readJson<Profile[]>('genres.json'),
  categories: readJson<Category[]>('categories.json'),
  introductions: readJson<Introduction[]>('introductions.json'),
  vocabulary: readJson<VocabularyQuestion[]>('vocabulary.json'),
  ...readJson<{ newBooks: string[]; librarySets: LibrarySet[] }>('shelves.json'),
}
