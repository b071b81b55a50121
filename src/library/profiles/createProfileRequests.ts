import { requestOrThrow } from '@/data/requestOrThrow'
import type { HttpResponse } from '@/data/fetchResponse'
import { RestClient, type RestOptions } from '@/data/RestClient'

export interface FaqEntry {
  question: string
  answer: string
}

/** What the server tells of an author or a genre. */
export interface Profile {
  _id: string
  name: string
  slug?: string
  hashSlug?: string
  /** The name of the picture's file. */
  image?: string
  /** Markup. */
  shortDescription?: string
  FAQ?: FaqEntry[]
  totalBooks?: number
}

/** In ms: a text is written while one waits. */
export const GENERATION_TIMEOUT = 100_000

/** Profiles of authors and of genres are kept in the same way. Failures and refusals reach the caller. */
export function createProfileRequests<Kept extends Profile, Found extends object>(
  controller: 'Authors' | 'Genres',
  noneFound: Found,
) {
  const name = controller.slice(0, -1)
  const kind = name.toLowerCase()
  const list = controller.toLowerCase()
  const idOf = (id: string): object => ({ [`${kind}Id`]: id })

  const ask = async <Data>(
    method: string,
    action: string,
    data: unknown,
    ...options: [RestOptions?]
  ): Promise<Data> => (await requestOrThrow<Data>(method, controller, action, data, ...options)).data

  const generate = <Data>(action: string, subject: string, request: object = {}): Promise<Data> =>
    ask('post', action, { [`${kind}Name`]: subject, ...request }, { timeout: GENERATION_TIMEOUT })

  return {
    fetchById: async (id: string): Promise<Partial<Kept>> =>
      (await ask<Kept | null>('get', 'profile', idOf(id))) ?? {},
    fetchBySlug: async (slug: string): Promise<Partial<Kept>> =>
      (await ask<Kept | null>('get', 'profileBySlug', { slug })) ?? {},
    save: (profile: Partial<Kept>): Promise<HttpResponse<Kept>> =>
      requestOrThrow('post', controller, `save${name}`, profile),
    clear: async (id: string): Promise<Partial<Kept>> =>
      (await ask<Kept | null>('post', `clear${name}`, idOf(id))) ?? {},
    async search(filter: object): Promise<Found> {
      const found = await ask<Found | null>('get', 'searchWithFilters', filter)
      return found && list in found ? found : noneFound
    },
    /** The form holds "file" and the id. */
    uploadImage: (form: FormData): Promise<{ imageName?: string } | null> =>
      ask('post', `upload${name}Image`, form),
    deleteImage: (id: string): Promise<HttpResponse> =>
      requestOrThrow('delete', controller, `delete${name}Image`, idOf(id)),
    getPhotoUrl: (fileId: string): string =>
      `${RestClient.getUrlString(controller, 'getFile').split('?')[0]}?fileId=${encodeURIComponent(fileId)}`,

    createReport: (filters: object): Promise<string> => ask('post', `gather${controller}Report`, { filters }),
    generateAll: (subject: string): Promise<Partial<Kept>> => generate('generateAllAIFields', subject),
    generateField: (subject: string, field: string): Promise<unknown> =>
      generate('generateFieldByAI', subject, { field }),
    /** A number asks for another answer to that question, null for one more question. */
    generateQuestion: (subject: string, faq: FaqEntry[], questionIndex: number | null): Promise<FaqEntry[]> =>
      generate('generateFAQFieldByAI', subject, { faq, questionIndex }),
  }
}
