import { requestOrThrow } from '@/data/requestOrThrow'
import type { HttpResponse } from '@/data/fetchResponse'
import { RestClient } from '@/data/RestClient'

/** A frequently asked question about a book, an author or a genre. */
export interface FaqEntry {
  question: string
  answer: string
}

/** The page about an author or a genre, as the server stores it. */
export interface Profile {
  _id: string
  name: string
  slug?: string
  hashSlug?: string
  /** The name of the image file. */
  image?: string
  /** HTML. */
  shortDescription?: string
  FAQ?: FaqEntry[]
  totalBooks?: number
}

/**
 * The timeout in ms of requests for generated texts. It is long, because the server generates them before it responds.
 */
export const GENERATION_TIMEOUT = 100_000

/**
 * Creates the requests for the profiles of authors or genres. They throw an error if a request fails or the server
 * refuses it.
 */
export function createProfileRequests<StoredProfile extends Profile, SearchResult extends object>(
  controller: 'Authors' | 'Genres',
  emptyResult: SearchResult,
) {
  // For authors, these are "Author", "author" and "authors".
  const typeName = controller.slice(0, -1)
  const fieldPrefix = typeName.toLowerCase()
  const listField = controller.toLowerCase()
  const toIdField = (id: string): object => ({ [`${fieldPrefix}Id`]: id })

  const request = async <Data>(method: string, action: string, data: unknown): Promise<Data> =>
    (await requestOrThrow<Data>(method, controller, action, data)).data

  /** Requests texts about the author or genre with this name. */
  async function generateTexts<Data>(action: string, name: string, details: object = {}): Promise<Data> {
    const data = { [`${fieldPrefix}Name`]: name, ...details }
    const options = { timeout: GENERATION_TIMEOUT }
    return (await requestOrThrow<Data>('post', controller, action, data, options)).data
  }

  return {
    fetchById: async (id: string): Promise<Partial<StoredProfile>> =>
      (await request<StoredProfile | null>('get', 'profile', toIdField(id))) ?? {},
    fetchBySlug: async (slug: string): Promise<Partial<StoredProfile>> =>
      (await request<StoredProfile | null>('get', 'profileBySlug', { slug })) ?? {},
    save: (profile: Partial<StoredProfile>): Promise<HttpResponse<StoredProfile>> =>
      requestOrThrow('post', controller, `save${typeName}`, profile),
    /** Deletes the texts of the profile, but not its image. Returns the changed profile. */
    clear: async (id: string): Promise<Partial<StoredProfile>> =>
      (await request<StoredProfile | null>('post', `clear${typeName}`, toIdField(id))) ?? {},
    /** Returns `emptyResult` if the response contains no list. */
    async search(filter: object): Promise<SearchResult> {
      const result = await request<SearchResult | null>('get', 'searchWithFilters', filter)
      return result && listField in result ? result : emptyResult
    },
    /** The form must contain "file" and the id of the author or genre. */
    uploadImage: (form: FormData): Promise<{ imageName?: string } | null> =>
      request('post', `upload${typeName}Image`, form),
    deleteImage: (id: string): Promise<HttpResponse> =>
      requestOrThrow('delete', controller, `delete${typeName}Image`, toIdField(id)),
    /** Removes the parameter that `getUrlString` appends: the run id is secret and must not be part of an image URL. */
    getPhotoUrl: (fileId: string): string =>
      `${RestClient.getUrlString(controller, 'getFile').split('?')[0]}?fileId=${encodeURIComponent(fileId)}`,

    createReport: (filters: object): Promise<string> =>
      request('post', `gather${controller}Report`, { filters }),
    generateAll: (name: string): Promise<Partial<StoredProfile>> =>
      generateTexts('generateAllAIFields', name),
    generateField: (name: string, field: string): Promise<unknown> =>
      generateTexts('generateFieldByAI', name, { field }),
    /**
     * Returns the list with a new answer to the question at `questionIndex`. If that is null, it adds a question
     * instead.
     */
    generateQuestion: (name: string, faq: FaqEntry[], questionIndex: number | null): Promise<FaqEntry[]> =>
      generateTexts('generateFAQFieldByAI', name, { faq, questionIndex }),
  }
}
