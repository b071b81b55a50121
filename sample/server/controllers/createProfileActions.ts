import { pick } from 'es-toolkit'
import { detectImageType } from '../files/detectImageType'
import { createCsvResponse } from '../records/createCsvResponse'
import { paginate } from '../records/filterAndSort'
import { listProfiles, type Profile, type ProfileType, type ProfileWithBooks } from '../records/listProfiles'
import { searchProfiles } from '../records/searchProfiles'
import { addOrRewriteQuestion, toQuestion, textGenerator } from '../records/textGenerator'
import { parseDescriptionTexts, parseQuestions } from '../records/parseDescriptionTexts'
import {
  requireAdministrator,
  allowAnyone,
  createRefusal,
  type Controller,
  type RestRequest,
} from '../rest/Controller'
import { asRecord, asText } from '../rest/fields'
import type { Services } from '../Services'
import type { Account, DescriptionTexts } from '../state/SampleState'

const MAX_IMAGE_BYTES = 10 * 1024 * 1024

/** Returns an empty object if there is no such profile. */
const toProfileResponse = (match?: ProfileWithBooks): object =>
  match ? { ...match.profile, totalBooks: match.books.length } : {}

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

/**
 * Creates texts from the data of the books. A real server would use a language model. `textFields` are the texts that
 * this type of profile has: a genre has no biography (`BIO`).
 */
function generateTexts(
  { profile: { name }, books }: ProfileWithBooks,
  textFields: readonly string[],
): DescriptionTexts {
  const texts: DescriptionTexts = {
    shortDescription: textGenerator.createSummary(name, books),
    BIO: textGenerator.createDescription(name, books),
  }
  return {
    ...pick(texts, textFields),
    FAQ: textGenerator.createQuestions(books).slice(0, 3).map(toQuestion),
  }
}

/** Creates the actions of `Authors` and `Genres`, which work in the same way. */
export function createProfileActions(profileType: ProfileType): Controller['actions'] {
  const { plural, singular, textFields } = profileType
  const kind = singular.toLowerCase()
  const idField = `${kind}Id`
  const nameField = `${kind}Name`
  const notFound = createRefusal(`This ${kind} was not found.`)

  const findProfileById = (services: Services, user: Account | undefined, id: unknown) =>
    listProfiles(profileType, services, user).find(({ profile }) => profile._id === id)
  /** For the actions that generate texts. The client sends them the name of a profile, not its id. */
  const findProfileByName = (services: Services, user: Account, name: unknown) =>
    listProfiles(profileType, services, user).find(({ profile }) => profile.name === name)

  /**
   * Replaces all texts of a profile, and keeps its image. `texts` can contain an older image, if the administrator has
   * opened the page before the image was changed.
   */
  function saveTexts({ state }: Services, { _id: id, image }: Profile, texts: Record<string, unknown>): void {
    state.written[plural][id] = { image, ...parseDescriptionTexts(textFields, texts) }
  }

  /** Saves the name of a new image, and deletes the previous image. */
  async function replaceImage(services: Services, profile: Profile, image: string): Promise<void> {
    await services.uploads.remove(profile.image ?? '')
    saveTexts(services, { ...profile, image }, profile)
  }

  return {
    'GET profile': requireAdministrator(({ data, user }, services) =>
      toProfileResponse(findProfileById(services, user, data[idField])),
    ),
    'GET profileBySlug': allowAnyone(({ data, user }, services) => {
      // The id of a profile is its slug, if it has one.
      const match = findProfileById(services, user, data.slug)
      const hasContent = [...textFields, 'image', 'FAQ'].some((field) => match?.profile[field]?.length)
      return hasContent ? toProfileResponse(match) : {}
    }),
    'GET searchWithFilters': requireAdministrator(({ data, user }, services) => {
      const matches = searchProfiles(listProfiles(profileType, services, user), data)
      const page = paginate(matches, data)
      return {
        [`total${singular}s`]: matches.length,
        [plural]: page.map((match) => toProfileResponse(match)),
      }
    }),

    [`POST save${singular}`]: requireAdministrator(({ data, user }, services) => {
      const match = findProfileById(services, user, data._id)
      if (!match) return notFound
      saveTexts(services, match.profile, data)
      return toProfileResponse(findProfileById(services, user, data._id))
    }),
    [`POST clear${singular}`]: requireAdministrator(({ data, user }, services) => {
      const match = findProfileById(services, user, data[idField])
      if (!match) return notFound
      saveTexts(services, match.profile, {})
      return toProfileResponse(findProfileById(services, user, data[idField]))
    }),

    [`POST upload${singular}Image`]: {
      maxBytes: MAX_IMAGE_BYTES,
      ...requireAdministrator(async (request, services) => {
        const form = await parseForm(request).catch(() => undefined)
        const match = form && findProfileById(services, request.user, form.getText(idField))
        if (!match) return notFound
        if (!detectImageType(form.file)) return createRefusal('This file is not a supported image.')
        const imageName = await services.uploads.add(form.file)
        await replaceImage(services, match.profile, imageName)
        return { imageName }
      }),
    },
    [`DELETE delete${singular}Image`]: requireAdministrator(async ({ data, user }, services) => {
      const match = findProfileById(services, user, data[idField])
      if (!match) return notFound
      await replaceImage(services, match.profile, '')
      return {}
    }),

    'POST generateAllAIFields': requireAdministrator(({ data, user }, services) => {
      const match = findProfileByName(services, user, data[nameField])
      return match ? generateTexts(match, textFields) : notFound
    }),
    'POST generateFieldByAI': requireAdministrator(({ data, user }, services) => {
      const match = findProfileByName(services, user, data[nameField])
      if (!match) return notFound
      const text = generateTexts(match, textFields)[asText(data.field)]
      return text ?? createRefusal('This text cannot be generated.')
    }),
    'POST generateFAQFieldByAI': requireAdministrator(({ data, user }, services) => {
      const match = findProfileByName(services, user, data[nameField])
      return match
        ? addOrRewriteQuestion(parseQuestions(data.faq), data.questionIndex, match.books)
        : notFound
    }),

    [`POST gather${singular}sReport`]: requireAdministrator(({ data, user }, services) => {
      const matches = searchProfiles(listProfiles(profileType, services, user), asRecord(data.filters))
      return createCsvResponse([
        ['Name', 'Slug', 'Books', 'Short description', 'Questions'],
        ...matches.map(({ profile, books }) => [
          profile.name,
          profile.slug ?? '',
          books.length,
          asText(profile.shortDescription),
          profile.FAQ?.length ?? 0,
        ]),
      ])
    }),
  }
}
