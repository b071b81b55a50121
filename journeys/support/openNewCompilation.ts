import type { BrowserContextOptions, Page } from 'playwright-core'
import { signInWithProvider } from './signInWithProvider'
import type { Application } from './useApplication'

export interface NewCompilation {
  page: Page
  id: string
  /** Sends a request about compilations with the user's session, as another device would. */
  sendRequest: (action: string, data: object) => Promise<unknown>
  /** Fetches the texts of the items from the server, without markup. */
  fetchStoredTexts: () => Promise<string[]>
}

interface StoredItem {
  title?: string
  content?: string
}

/** Signs in a new user and opens a compilation of `count` narrated excerpts, which alternate between two books. */
export async function openNewCompilation(
  application: Application,
  count: number,
  profile: BrowserContextOptions = {},
): Promise<NewCompilation> {
  const { url, server } = application
  const userId = `editor${crypto.randomUUID().replaceAll('-', '')}`
  // Without these answers, a popup would ask the user for them.
  const about = { roles: ['Student'], ageRange: [18, 200], language: 'en' }
  const { runId } = await server.call('signIn', { id: userId, providers: [userId], about })
  const id = await server.call('addCompilation', { userId, title: 'Ovens', count })

  const page = await application.newPage(profile)
  await signInWithProvider(page, url, userId)
  await page.locator('.library-item').first().waitFor()
  await page.goto(`${url}#/${id.replace('compilation-', '')}/`)
  await page.locator('#para_1').waitFor()

  const fetchData = async <T>(action: string, query: Record<string, string>): Promise<T> => {
    const parameters = new URLSearchParams({ ...query, RunId: runId })
    const response = await fetch(`${url}server/rest/compilations/${action}?${parameters}`)
    return (await response.json()) as T
  }
  return {
    page,
    id,
    async sendRequest(action, data) {
      const actionUrl = `${url}server/rest/compilations/${action}?RunId=${runId}`
      return (await fetch(actionUrl, { method: 'POST', body: JSON.stringify(data) })).json()
    },
    async fetchStoredTexts() {
      const { items } = await fetchData<{ items: string[] }>('getCompilationById', { id })
      const selectionsIds = JSON.stringify(items)
      const storedItems = await fetchData<StoredItem[]>('getSelectionsByIds', { selectionsIds })
      return storedItems.map(({ title, content = '' }) => title ?? content.replace(/<[^>]+>/g, ''))
    },
  }
}
