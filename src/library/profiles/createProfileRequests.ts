import type { HttpResponse } from '@/data/fetchResponse'
import { RestClient } from '@/data/RestClient'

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
  FAQ?: { question: string; answer: string }[]
  totalBooks?: number
}

/** Profiles of authors and of genres are kept in the same way. Failures reach the caller. */
export function createProfileRequests<Kept extends Profile, Found extends object>(
  controller: 'Authors' | 'Genres',
  noneFound: Found,
) {
  const name = controller.slice(0, -1)
  const list = controller.toLowerCase()
  const idOf = (id: string): object => ({ [`${name.toLowerCase()}Id`]: id })

  async function ask<Data>(method: string, action: string, data: unknown): Promise<Data | null> {
    return (await RestClient.restRequest<Data | null>(method, controller, action, data)).data
  }

  return {
    getById: async (id: string): Promise<Partial<Kept>> =>
      (await ask<Kept>('get', 'profile', idOf(id))) ?? {},
    getBySlug: async (slug: string): Promise<Partial<Kept>> =>
      (await ask<Kept>('get', 'profileBySlug', { slug })) ?? {},
    persist: (profile: Partial<Kept>): Promise<HttpResponse<Kept>> =>
      RestClient.restRequest('post', controller, `save${name}`, profile),
    clear: async (id: string): Promise<Partial<Kept>> =>
      (await ask<Kept>('post', `clear${name}`, idOf(id))) ?? {},
    async search(filter: object): Promise<Found> {
      const found = await ask<Found>('get', 'searchWithFilters', filter)
      return found && list in found ? found : noneFound
    },
    /** The form holds "file" and the id. */
    uploadImage: (form: FormData): Promise<{ imageName?: string } | null> =>
      ask('post', `upload${name}Image`, form),
    deleteImage: (id: string): Promise<HttpResponse> =>
      RestClient.restRequest('delete', controller, `delete${name}Image`, idOf(id)),
    getPhoto: (fileId: string): string =>
      `${RestClient.getUrlString(controller, 'getFile').split('?')[0]}?fileId=${encodeURIComponent(fileId)}`,
  }
}
