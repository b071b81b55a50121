import { encodeStringToPath } from '@/core/utilities/encodeStringToPath'
import type { BookEntry } from '../../library/publishing/Publication'
import { escapeText } from '../../library/publishing/markedText'
import { getVisibleCatalogue } from '../files/getVisibleCatalogue'
import type { ProfileTexts } from '../files/LibraryTexts'
import { listAllBooks } from '../files/listAllBooks'
import type { Services } from '../Services'
import type { Account, DescriptionTexts } from '../state/SampleState'

/** What is different between the profiles of authors and those of genres. */
export interface ProfileType {
  plural: 'authors' | 'genres'
  /** Part of the names of actions and fields, such as `saveAuthor` and `authorId`. */
  singular: 'Author' | 'Genre'
  /** The texts of a profile, except its questions. */
  textFields: readonly string[]
  /** The texts that belong to the sample library. Administrators can replace them. */
  libraryTexts: ProfileTexts[]
  /** Returns the authors or genres of a book. */
  listNames: (book: BookEntry) => { name: string; slug?: string }[]
}

/** The texts on the page of an author or genre. */
export interface Profile extends DescriptionTexts {
  /** The slug or, for an author without one, the encoded name. */
  _id: string
  name: string
  slug?: string
}

export interface ProfileWithBooks {
  profile: Profile
  books: BookEntry[]
}

/** Converts `*emphasis*` to HTML. */
const toHtml = (text = ''): string => escapeText(text).replace(/\*([^*]+)\*/g, '<em>$1</em>')

const toDescriptionTexts = (text: ProfileTexts): DescriptionTexts => ({
  image: `${text.slug}.svg`,
  lifePeriod: text.lifePeriod,
  shortDescription: toHtml(text.shortDescription),
  BIO: toHtml(text.biography),
  FAQ: text.faq,
})

/** Lists all authors or genres of the books that this user can see. Texts that do not exist yet are empty. */
export function listProfiles(
  { plural, textFields, libraryTexts, listNames }: ProfileType,
  services: Services,
  user?: Account,
): ProfileWithBooks[] {
  function createProfile(id: string, name: string, slug?: string): Profile {
    const libraryText = libraryTexts.find((candidate) => candidate.slug === id)
    // What administrators have written replaces the texts of the sample library.
    const texts = {
      ...(libraryText && toDescriptionTexts(libraryText)),
      ...services.state.written[plural][id],
    }
    const fields = Object.fromEntries(textFields.map((field) => [field, texts[field] ?? '']))
    return { _id: id, slug, name, image: texts.image ?? '', ...fields, FAQ: texts.FAQ ?? [] }
  }

  const profilesById = new Map<string, ProfileWithBooks>()
  for (const book of listAllBooks(getVisibleCatalogue(services, user))) {
    for (const { name, slug } of listNames(book)) {
      const id = slug ?? encodeStringToPath(name)
      const existing = profilesById.get(id)
      if (existing) existing.books.push(book)
      else profilesById.set(id, { profile: createProfile(id, name, slug), books: [book] })
    }
  }
  return [...profilesById.values()]
}
