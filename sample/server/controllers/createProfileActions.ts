import { encodeStringToPath } from '@/core/utilities/encodeStringToPath'
import type { BookEntry } from '../../library/publishing/Publication'
import { escapeText } from '../../library/publishing/markedText'
import { listAllBooks } from '../files/listAllBooks'
import { getVisibleCatalogue } from '../files/getVisibleCatalogue'
import { isAvailable } from '../files/isAvailable'
import { detectImageType } from '../files/detectImageType'
import { updateTexts, parseQuestions } from '../records/updateTexts'
import { filterAndSort, getPage } from '../records/filterAndSort'
import { toCsv } from '../records/toCsv'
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

interface Source {
  slug: string
  name: string
  shortDescription: string
  faq: Question[]
  lifePeriod?: string
  biography?: string
}

interface Kind {
  plural: 'authors' | 'genres'
  /** As keys and actions name one of them. */
  singular: 'Author' | 'Genre'
  /** The texts of a record beside its questions. */
  fields: readonly string[]
  /** Those that come with the sample library. */
  sources: Source[]
  namesIn: (book: BookEntry) => { name: string; slug?: string }[]
}

interface Profile extends DescriptionTexts {
  _id: string
  name: string
  slug?: string
}

interface Listed {
  profile: Profile
  works: BookEntry[]
}

const maxPictureBytes = 10 * 1024 * 1024

const emphasised = (marked = ''): string => escapeText(marked).replace(/\*([^*]+)\*/g, '<em>$1</em>')

const toTexts = (source: Source): DescriptionTexts => ({
  image: `${source.slug}.svg`,
  lifePeriod: source.lifePeriod,
  shortDescription: emphasised(source.shortDescription),
  BIO: emphasised(source.biography),
  FAQ: source.faq,
})

/** Each author or genre that the catalogue names has a record, empty until somebody writes it. */
function listProfiles(
  { plural, fields, sources, namesIn }: Kind,
  services: Services,
  user?: Account,
): Listed[] {
  const listed = new Map<string, Listed>()
  for (const book of listAllBooks(getVisibleCatalogue(services, user))) {
    for (const { name, slug } of namesIn(book)) {
      const id = slug ?? encodeStringToPath(name)
      const source = sources.find((candidate) => candidate.slug === id)
      const texts = { ...(source && toTexts(source)), ...services.state.written[plural][id] }
      const held = Object.fromEntries(fields.map((field) => [field, texts[field] ?? '']))
      const profile = { _id: id, slug, name, image: texts.image ?? '', ...held, FAQ: texts.FAQ ?? [] }
      const entry: Listed = listed.get(id) ?? { profile, works: [] }
      entry.works.push(book)
      listed.set(id, entry)
    }
  }
  return [...listed.values()]
}

const toAnswer = ({ profile, works }: Listed): object => ({ ...profile, totalBooks: works.length })

async function readForm({ body, contentType }: RestRequest) {
  const headers = { 'Content-Type': contentType }
  const form = await new Response(new Uint8Array(body), { headers }).formData()
  const file = form.get('file')
  return {
    file: file instanceof Blob ? Buffer.from(await file.arrayBuffer()) : Buffer.alloc(0),
    textOf: (field: string): string => asText(form.get(field)),
  }
}

/** Authors and genres are asked for and kept in the same way. */
export function createProfileActions(kind: Kind): Controller['actions'] {
  const { plural, singular, fields } = kind
  const idField = `${singular.toLowerCase()}Id`
  const nameField = `${singular.toLowerCase()}Name`
  const unknown = createRefusal(`This ${singular.toLowerCase()} was not found.`)

  type Request = Pick<RestRequest, 'data' | 'user'>

  const find = (
    { user }: Request,
    services: Services,
    is: (profile: Profile) => boolean,
  ): Listed | undefined => listProfiles(kind, services, user).find(({ profile }) => is(profile))
  const findById = (request: Request, services: Services, id: unknown = request.data[idField]) =>
    find(request, services, ({ _id }) => _id === id)
  const findByName = (request: Request, services: Services) =>
    find(request, services, ({ name }) => name === request.data[nameField])

  /** Gives the record as it is after the change. */
  function write(request: Request, services: Services, id: string, texts: DescriptionTexts): object {
    services.state.written[plural][id] = texts
    const changed = findById(request, services, id)
    return changed ? toAnswer(changed) : {}
  }

  function search({ user }: Request, services: Services, filters: Record<string, unknown>): Listed[] {
    const { accessStatus, filterLanguage } = filters
    const isAsked = ({ language }: BookEntry): boolean => !filterLanguage || language === filterLanguage
    const listed = listProfiles(kind, services, user)
      .filter(({ works }) => !accessStatus || works.some(isAvailable) === (accessStatus === 'Available'))
      .filter(({ works }) => works.some(isAsked))
      // Their own page lists the same.
      .map(({ profile, works }) => ({
        profile,
        works: works.filter((book) => isAsked(book) && isAvailable(book)),
      }))
      .map((entry) => ({ ...entry.profile, entry }))
    return filterAndSort(listed, filters, ({ name }) => [name]).map(({ entry }) => entry)
  }

  async function setPicture(
    request: Request,
    services: Services,
    found: Listed,
    image: string,
  ): Promise<void> {
    const { _id: id, ...texts } = found.profile
    await services.uploads.remove(texts.image ?? '')
    write(request, services, id, { ...updateTexts({}, fields, texts), image })
  }

  function generate({ profile: { name }, works }: Listed): DescriptionTexts {
    const texts: DescriptionTexts = {
      shortDescription: textGenerator.createSummary(name, works),
      BIO: textGenerator.createDescription(name, works),
    }
    const known = fields.filter((field) => texts[field] !== undefined)
    return {
      ...Object.fromEntries(known.map((field) => [field, texts[field]])),
      FAQ: textGenerator.createQuestions(works).slice(0, 3).map(toQuestion),
    }
  }

  return {
    'GET profile': requireAdministrator((request, services) => {
      const found = findById(request, services)
      return found ? toAnswer(found) : {}
    }),
    'GET profileBySlug': allowAnyone((request, services) => {
      const found = find(request, services, ({ _id, slug }) => (slug ?? _id) === request.data.slug)
      const isWritten = found && [...fields, 'image', 'FAQ'].some((field) => found.profile[field]?.length)
      return isWritten ? toAnswer(found) : {}
    }),
    'GET searchWithFilters': requireAdministrator((request, services) => {
      const found = search(request, services, request.data)
      const shown = getPage(found, request.data)
      return { [`total${singular}s`]: found.length, [plural]: shown.map(toAnswer) }
    }),

    [`POST save${singular}`]: requireAdministrator((request, services) => {
      const found = findById(request, services, request.data._id)
      if (!found) return unknown
      const { _id: id, image } = found.profile
      return write(request, services, id, updateTexts({ image }, fields, request.data))
    }),
    [`POST clear${singular}`]: requireAdministrator((request, services) => {
      const found = findById(request, services)
      if (!found) return unknown
      const { _id: id, image } = found.profile
      return write(request, services, id, updateTexts({ image }, fields, {}))
    }),

    [`POST upload${singular}Image`]: {
      maxBytes: maxPictureBytes,
      ...requireAdministrator(async (request, services) => {
        const form = await readForm(request).catch(() => undefined)
        const found = findById(request, services, form?.textOf(idField))
        if (!form || !found) return unknown
        if (!detectImageType(form.file)) return createRefusal('This is not a picture.')
        const imageName = await services.uploads.add(form.file)
        await setPicture(request, services, found, imageName)
        return { imageName }
      }),
    },
    [`DELETE delete${singular}Image`]: requireAdministrator(async (request, services) => {
      const found = findById(request, services)
      if (!found) return unknown
      await setPicture(request, services, found, '')
      return {}
    }),

    'POST generateAllAIFields': requireAdministrator((request, services) => {
      const found = findByName(request, services)
      return found ? generate(found) : unknown
    }),
    'POST generateFieldByAI': requireAdministrator((request, services) => {
      const found = findByName(request, services)
      return (found && generate(found)[asText(request.data.field)]) ?? unknown
    }),
    'POST generateFAQFieldByAI': requireAdministrator((request, services) => {
      const { faq, questionIndex } = request.data
      const found = findByName(request, services)
      return found ? addOrRewriteQuestion(parseQuestions(faq), questionIndex, found.works) : unknown
    }),

    [`POST gather${singular}sReport`]: requireAdministrator((request, services) =>
      toCsv([
        ['Name', 'Address', 'Books', 'Short description', 'Questions'],
        ...search(request, services, asRecord(request.data.filters)).map(({ profile, works }) => [
          profile.name,
          profile.slug ?? '',
          works.length,
          asText(profile.shortDescription),
          profile.FAQ?.length ?? 0,
        ]),
      ]),
    ),
  }
}
