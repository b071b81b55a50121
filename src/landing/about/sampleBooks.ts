interface SampleBook {
  slug: string
  title: string
  author: string
  duration: string
  hasAudio: boolean
  level: string
  /** The address of its packaged picture, which is there without a network too. */
  cover: string
}

const covers = import.meta.glob<string>('./covers/*.webp', { eager: true, import: 'default' })

/** What the page tells of the library. */
export const libraryNumbers = { authors: 17, categories: 9, genres: 24 }

/** Books of the library that the page invites to. */
export const sampleBooks: readonly SampleBook[] = [
  {
    slug: 'the-tall-chair',
    title: 'The Tall Chair',
    author: 'Linnet Arkwell',
    duration: '0:47 h',
    hasAudio: true,
    level: '4',
  },
  {
    slug: 'the-weather-library',
    title: 'The Weather Library',
    author: 'Osric Pennifold',
    duration: '0:04 h',
    hasAudio: true,
    level: '2',
  },
  {
    slug: 'a-letter-by-snail',
    title: 'A Letter by Snail',
    author: 'Pim Osterley',
    duration: '0:03 h',
    hasAudio: true,
    level: '1',
  },
  {
    slug: 'the-clockmakers-holiday',
    title: 'The Clockmaker’s Holiday',
    author: 'Wenna Tolliver',
    duration: '0:02 h',
    hasAudio: false,
    level: '6',
  },
  {
    slug: 'the-night-baker',
    title: 'The Night Baker',
    author: 'Dorrie Vane',
    duration: '0:02 h',
    hasAudio: true,
    level: '5',
  },
  {
    slug: 'two-letters-one-stamp',
    title: 'Two Letters, One Stamp',
    author: 'Wenna Tolliver, Casimir Thrale',
    duration: '0:02 h',
    hasAudio: false,
    level: '6',
  },
  {
    slug: 'the-town-that-walked-uphill',
    title: 'The Town That Walked Uphill',
    author: 'Harmen Quillow',
    duration: '0:06 h',
    hasAudio: true,
    level: '7',
  },
  {
    slug: 'how-to-wash-a-walrus',
    title: 'How to Wash a Walrus',
    author: 'Pim Osterley, Osric Pennifold',
    duration: '0:01 h',
    hasAudio: false,
    level: '1',
  },
  {
    slug: 'a-handful-of-sand',
    title: 'A Handful of Sand',
    author: 'Mirela Pike',
    duration: '0:05 h',
    hasAudio: true,
    level: '6',
  },
  {
    slug: 'the-lighthouse-inspector',
    title: 'The Lighthouse Inspector',
    author: 'Wenna Tolliver',
    duration: '0:02 h',
    hasAudio: false,
    level: '5',
  },
  {
    slug: 'das-fahrrad-auf-dem-dach',
    title: 'Das Fahrrad auf dem Dach',
    author: 'Jorinde Ahlbeck',
    duration: '0:02 h',
    hasAudio: true,
    level: '3',
  },
  {
    slug: 'the-orchard-accounts',
    title: 'The Orchard Accounts',
    author: 'Casimir Thrale',
    duration: '0:04 h',
    hasAudio: false,
    level: '9',
  },
].map((book) => ({ ...book, cover: covers[`./covers/${book.slug}.webp`] ?? '' }))
