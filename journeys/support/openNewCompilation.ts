import type { BrowserContextOptions, Page } from 'playwright-core'
import { getTestServer } from '../../sample/server/testing/getTestServer'
import type { Application } from './useApplication'

export interface NewCompilation {
  page: Page
  id: string
  /** Asks the server in the user's name, as another device would. */
  sendRequest: (action: string, data: object) => Promise<unknown>
  /** The texts of the items as they are stored. */
  fetchStoredTexts: () => Promise<string[]>
}

interface StoredItem {
  title?: string
  content?: string
}

/** A new user reads a compilation of narrated excerpts from two books in turn. */
export async function openNewCompilation(
  application: Application,
  count: number,
  profile: BrowserContextOptions = {},
): Promise<NewCompilation> {
  const { url: address } = application
  const server = getTestServer(address.replace(/\/$/, ''))
  const userId = `editor${crypto.randomUUID().replaceAll('-', '')}`
  // Otherwise a popup asks about him.
  const about = { roles: ['Student'], ageRange: [18, 200], language: 'en' }
  const { runId } = await server.call('signIn', { id: userId, providers: [userId], about })
  const id = await server.call('addCompilation', { userId, title: 'Ovens', count })

  const page = await application.newPage(profile)
  const returnURI = encodeURIComponent(address)
  await page.goto(`${address}server/rest/oauth?provider=${userId}&returnURI=${returnURI}`)
  await page.locator('.library-item').first().waitFor()
  await page.goto(`${address}#/${id.replace('compilation-', '')}/`)
  await page.locator('#para_1').waitFor()

  const get = async <T>(path: string, query: Record<string, string> = {}): Promise<T> => {
    const answer = await fetch(
      `${address}server/rest/${path}?${new URLSearchParams({ ...query, RunId: runId })}`,
    )
    return (await answer.json()) as T
  }
  return {
    page,
    id,
    async sendRequest(action, data) {
      const url = `${address}server/rest/compilations/${action}?RunId=${runId}`
      return (await fetch(url, { method: 'POST', body: JSON.stringify(data) })).json()
    },
    async fetchStoredTexts() {
      const { items } = await get<{ items: string[] }>('compilations/getCompilationById', { id })
      const selectionsIds = JSON.stringify(items)
      const stored = await get<StoredItem[]>('compilations/getSelectionsByIds', { selectionsIds })
      return stored.map(({ title, content = '' }) => title ?? content.replace(/<[^>]+>/g, ''))
    },
  }
}
