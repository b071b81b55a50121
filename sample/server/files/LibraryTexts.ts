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
const read = <T>(name: string): T => JSON.parse(readFileSync(join(folder, name), 'utf8')) as T

/** What the sample library tells about its works, beside the works themselves. */
export const LibraryTexts = {
  authors: read<(Profile & { lifePeriod: string; biography: string })[]>('authors.json'),
  genres: read<Profile[]>('genres.json'),
  categories: read<Category[]>('categories.json'),
  introductions: read<Introduction[]>('introductions.json'),
  vocabulary: read<VocabularyQuestion[]>('vocabulary.json'),
  ...read<{ newBooks: string[]; librarySets: LibrarySet[] }>('shelves.json'),
}
