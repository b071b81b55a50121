import { encodeStringToPath } from '@/core/utilities/encodeStringToPath'
import type { BookEntry } from '../../library/publishing/Publication'
import { escapeText } from '../../library/publishing/markedText'
import { listAllBooks } from '../files/listAllBooks'
import { getVisibleCatalogue } from '../files/getVisibleCatalogue'
import { isAvailable } from '../files/isAvailable'
import { detectImageType } from '../files/detectImageType'
import { updateTexts, parseQuestions } from '../records/updateTexts'
import { filterAndSort, paginate } from '../records/filterAndSort'
import { createCsvResponse } from '../records/createCsvResponse'
import { addOrRewriteQuestion, toQuestion, textGenerator } from '../records/textGenerator'
import {
  requireAdministrator,
  allowAnyone,
  createRefusal,
  type Controller,
  type RestRequest,
} from '../rest/Controller'
import { asRecord, asText } from '../rest/fields'
import type { Services } from '../Services'
import type { Account, Question, DescriptionTexts } from '../state/SampleState'

/** The texts about an author or genre that belong to the sample library. */
interface LibraryText {
  slug: string
  name: string
  shortDescription: string
  faq: Question[]
  lifePeriod?: string
  biography?: string
}

/** What is different between the profiles of authors and those of genres. */
interface ProfileType {
  plural: 'authors' | 'genres'
  /** Part of the names of actions and fields, such as `saveAuthor` and `authorId`. */
  singular: 'Author' | 'Genre'
  /** The texts of a profile, except its questions. */
  textFields: readonly string[]
  libraryTexts: LibraryText[]
  /** Returns the authors or genres of a book. */
  listNames: (book: BookEntry) => { name: string; slug?: string }[]
}

/** The page texts of an author or genre. */
interface Profile extends DescriptionTexts {
  _id: string
  name: string
  slug?: string
}

interface ProfileWithBooks {
  profile: Profile
  books: BookEntry[]
}

const MAX_IMAGE_BYTES = 10 * 1024 * 1024

/** Converts `*emphasis*` to HTML. */
const toHtml = (text = ''): string => escapeText(text).replace(/\*([^*]+)\*/g, '<em>$1</em>')

const toDescriptionTexts = (text: LibraryText): DescriptionTexts => ({
  image: `${text.slug}.svg`,
  lifePeriod: text.lifePeriod,
  shortDescription: toHtml(text.shortDescription),
  BIO: toHtml(text.biography),
  FAQ: text.faq,
})

/** Lists all authors or genres of the books that this user can see. Texts that do not exist yet are empty. */
function listProfiles(
  { plural, textFields, libraryTexts, listNames }: ProfileType,
  services: Services,
  user?: Account,
): ProfileWithBooks[] {
  const entries = new Map<string, ProfileWithBooks>()
  for (const book of listAllBooks(getVisibleCatalogue(services, user))) {
    for (const { name, slug } of listNames(book)) {
      const id = slug ?? encodeStringToPath(name)
      const libraryText = libraryTexts.find((candidate) => candidate.slug === id)
      const texts = {
        ...(libraryText && toDescriptionTexts(libraryText)),
        ...services.state.written[plural][id],
      }
      const fields = Object.fromEntries(textFields.map((field) => [field, texts[field] ?? '']))
      const profile = { _id: id, slug, name, image: texts.image ?? '', ...fields, FAQ: texts.FAQ ?? [] }
      const entry: ProfileWithBooks = entries.get(id) ?? { profile, books: [] }
      entry.books.push(book)
      entries.set(id, entry)
    }
  }
  return [...entries.values()]
}

const toResponse = ({ profile, books }: ProfileWithBooks): object => ({
  ...profile,
  totalBooks: books.length,
})

/** Parses a form with an uploaded file. */
async function parseForm({ body, contentType }: RestRequest) {
  const headers = { 'Content-Type': contentType }
  const form = await new Response(new Uint8Array(body), { headers }).formData()
  const file = form.get('file')
  return {
    file: file instanceof Blob ? Buffer.from(await file.arrayBuffer()) : Buffer.alloc(0),
    getText: (field: string): string => asText(form.get(field)),
  }
}

/** Creates the actions of `Authors` and `Genres`, which work in the same way. */
export function createProfileActions(profileType: ProfileType): Controller['actions'] {
  const { plural, singular, textFields } = profileType
  const idField = `${singular.toLowerCase()}Id`
  const nameField = `${singular.toLowerCase()}Name`
  const notFound = createRefusal(`This ${singular.toLowerCase()} was not found.`)

  type Request = Pick<RestRequest, 'data' | 'user'>

  const findProfile = (
    { user }: Request,
    services: Services,
    isMatch: (profile: Profile) => boolean,
  ): ProfileWithBooks | undefined =>
    listProfiles(profileType, services, user).find(({ profile }) => isMatch(profile))
  const findById = (request: Request, services: Services, id: unknown = request.data[idField]) =>
    findProfile(request, services, ({ _id }) => _id === id)
  const findByName = (request: Request, services: Services) =>
    findProfile(request, services, ({ name }) => name === request.data[nameField])

  /** Saves the texts of a profile. Returns the changed profile. */
  function saveTexts(request: Request, services: Services, id: string, texts: DescriptionTexts): object {
    services.state.written[plural][id] = texts
    const changed = findById(request, services, id)
    return changed ? toResponse(changed) : {}
  }

  function searchProfiles(
    { user }: Request,
    services: Services,
    filters: Record<string, unknown>,
  ): ProfileWithBooks[] {
    const { accessStatus, filterLanguage } = filters
    const hasLanguage = ({ language }: BookEntry): boolean => !filterLanguage || language === filterLanguage
    const matches = listProfiles(profileType, services, user)
      .filter(({ books }) => !accessStatus || books.some(isAvailable) === (accessStatus === 'Available'))
      .filter(({ books }) => books.some(hasLanguage))
      // Count only the books that the page of the author or genre shows.
      .map(({ profile, books }) => ({
        profile,
        books: books.filter((book) => hasLanguage(book) && isAvailable(book)),
      }))
    // `filterAndSort` needs the fields of the profile at the top level.
    const records = matches.map((match) => ({ ...match.profile, match }))
    return filterAndSort(records, filters, ({ name }) => [name]).map(({ match }) => match)
  }

  /** Saves the name of a new image, and deletes the previous image. */
  async function replaceImage(
    request: Request,
    services: Services,
    { profile }: ProfileWithBooks,
    image: string,
  ): Promise<void> {
    const { _id: id, ...texts } = profile
    await services.uploads.remove(texts.image ?? '')
    saveTexts(request, services, id, { ...updateTexts({}, textFields, texts), image })
  }

  /** Creates texts from the data of the books. A real server would use a language model. */
  function generateTexts({ profile: { name }, books }: ProfileWithBooks): DescriptionTexts {
    const texts: DescriptionTexts = {
      shortDescription: textGenerator.createSummary(name, books),
      BIO: textGenerator.createDescription(name, books),
    }
    const generatedFields = textFields.filter((field) => texts[field] !== undefined)
    return {
      ...Object.fromEntries(generatedFields.map((field) => [field, texts[field]])),
      FAQ: textGenerator.createQuestions(books).slice(0, 3).map(toQuestion),
    }
  }

  return {
    'GET profile': requireAdministrator((request, services) => {
      const match = findById(request, services)
      return match ? toResponse(match) : {}
    }),
    'GET profileBySlug': allowAnyone((request, services) => {
      const match = findProfile(request, services, ({ _id, slug }) => (slug ?? _id) === request.data.slug)
      const hasContent =
        match && [...textFields, 'image', 'FAQ'].some((field) => match.profile[field]?.length)
      return hasContent ? toResponse(match) : {}
    }),
    'GET searchWithFilters': requireAdministrator((request, services) => {
      const matches = searchProfiles(request, services, request.data)
      const page = paginate(matches, request.data)
      return { [`total${singular}s`]: matches.length, [plural]: page.map(toResponse) }
    }),

    [`POST save${singular}`]: requireAdministrator((request, services) => {
      const match = findById(request, services, request.data._id)
      if (!match) return notFound
      const { _id: id, image } = match.profile
      return saveTexts(request, services, id, updateTexts({ image }, textFields, request.data))
    }),
    [`POST clear${singular}`]: requireAdministrator((request, services) => {
      const match = findById(request, services)
      if (!match) return notFound
      const { _id: id, image } = match.profile
      return saveTexts(request, services, id, updateTexts({ image }, textFields, {}))
    }),

    [`POST upload${singular}Image`]: {
      maxBytes: MAX_IMAGE_BYTES,
      ...requireAdministrator(async (request, services) => {
        const form = await parseForm(request).catch(() => undefined)
        const match = findById(request, services, form?.getText(idField))
        if (!form || !match) return notFound
        if (!detectImageType(form.file)) return createRefusal('This file is not a supported image.')
        const imageName = await services.uploads.add(form.file)
        await replaceImage(request, services, match, imageName)
        return { imageName }
      }),
    },
    [`DELETE delete${singular}Image`]: requireAdministrator(async (request, services) => {
      const match = findById(request, services)
      if (!match) return notFound
      await replaceImage(request, services, match, '')
      return {}
    }),

    'POST generateAllAIFields': requireAdministrator((request, services) => {
      const match = findByName(request, services)
      return match ? generateTexts(match) : notFound
    }),
    'POST generateFieldByAI': requireAdministrator((request, services) => {
      const match = findByName(request, services)
      if (!match) return notFound
      const text = generateTexts(match)[asText(request.data.field)]
      return text ?? createRefusal('This text cannot be generated.')
    }),
    'POST generateFAQFieldByAI': requireAdministrator((request, services) => {
      const { faq, questionIndex } = request.data
      const match = findByName(request, services)
      return match ? addOrRewriteQuestion(parseQuestions(faq), questionIndex, match.books) : notFound
    }),

    [`POST gather${singular}sReport`]: requireAdministrator((request, services) =>
      createCsvResponse([
        ['Name', 'Slug', 'Books', 'Short description', 'Questions'],
        ...searchProfiles(request, services, asRecord(request.data.filters)).map(({ profile, books }) => [
          profile.name,
          profile.slug ?? '',
          books.length,
          asText(profile.shortDescription),
          profile.FAQ?.length ?? 0,
        ]),
      ]),
    ),
  }
}
