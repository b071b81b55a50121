/*
 * Runs the documents page in browser profiles that act as devices of one back end. `startBackEnd`
 * creates a back end id, which the server calls, the document server and the cookie of each device
 * share. A device is a tab whose functions evaluate code in the page; further tabs reuse its
 * profile. The Vite server and the browser exist between the `beforeAll` and `afterAll` hooks, so
 * back ends have to be started within the tests.
 */
import { chromium, type Browser, type BrowserContext, type Page } from 'playwright-core'
import { createServer, type ViteDevServer } from 'vite'
import { afterAll, beforeAll } from 'vitest'
import type { StoredDocument } from '@/core/StoredDocument'
import type { ServiceResponse } from '@/data/ServiceResponse'
import type { RequestOptions } from '@/data/RequestService'
import { findBrowser } from '../../browser.mjs'
import type { CreatedSession } from '../../sample/server/sessions/createSession'
import { getTestServer, type TestServer } from '../../sample/server/testing/getTestServer'
import { getDocumentServer, type TestDocumentServer } from './getDocumentServer'
import type {} from './documentsPage'

type Request = [method: string, controller: string, action: string, data?: unknown, options?: RequestOptions]

/** A tab with the documents page, in a browser profile that represents a device. */
export interface Device {
  page: Page
  /** Opens another tab in the same browser profile. */
  openTab(): Promise<Device>
  /**
   * The session is created outside the page, so one session can sign in several devices as the
   * same user.
   */
  signIn(session: CreatedSession, options?: { startWithInitData?: boolean }): Promise<void>
  signOut(): Promise<void>
  setOffline(isOffline: boolean): Promise<void>
  /** Sends a request that can be answered on the device. */
  request<T = unknown>(...request: Request): Promise<ServiceResponse<T>>
  /** Returns the documents on the device. `_conflicts` lists revisions that are not merged yet. */
  readDocuments(): Promise<StoredDocument[]>
}

export interface DocumentsBackEnd extends TestDocumentServer {
  server: TestServer
  /** Opens a new browser profile, whose clock is `clockAhead` ms fast. */
  openDevice(clockAhead?: number): Promise<Device>
}

/** Sets the clock of the page `ms` ahead. This function runs in the page. */
function setClockAhead(ms: number): void {
  // Keeps the real class, because `window.Date` is replaced below and the new methods still need
  // the real time.
  const RealDate = Date
  window.Date = class extends RealDate {
    constructor(...values: []) {
      // Only `new Date()` without arguments is shifted. With arguments, such as `new Date(0)`, the
      // date stays as given. The casts to `[]` just satisfy the overloads of the constructor.
      super(...((values.length ? values : [RealDate.now() + ms]) as []))
    }
    /**
     * Has to be shifted like the constructor, or the two would disagree. With `ms` = 600000, both
     * are ten minutes ahead.
     */
    static override now(): number {
      return RealDate.now() + ms
    }
  } as DateConstructor
}

/** Serves a page that contains only the document sync of the application. */
export function useDocumentsPage(): { startBackEnd: () => Promise<DocumentsBackEnd> } {
  let vite: ViteDevServer
  let browser: Browser
  const getOrigin = () => vite.resolvedUrls?.local[0]?.replace(/\/$/, '') ?? ''

  beforeAll(async () => {
    vite = await createServer({
      logLevel: 'warn',
      server: { port: 0, hmr: false, watch: null, fs: { allow: ['journeys', 'bench'] } },
    })
    await vite.listen()
    browser = await chromium.launch({ executablePath: findBrowser() })
  })
  afterAll(async () => {
    await browser.close()
    await vite.close()
  })

  async function openDevice(backEndId: string, clockAhead = 0): Promise<Device> {
    // A new context has its own cookies and storage, which is what separates devices that share
    // one browser process.
    const context = await browser.newContext()
    await context.addCookies([{ name: 'sample-server', value: backEndId, url: getOrigin() }])
    // An init script runs before the scripts of the page, in every tab of the context, so tabs
    // opened later have the same clock. It has to be added before the first tab loads.
    if (clockAhead) await context.addInitScript(setClockAhead, clockAhead)
    return openTab(context)
  }

  async function openTab(context: BrowserContext): Promise<Device> {
    const page = await context.newPage()
    await page.goto(`${getOrigin()}/journeys/documents.html`)
    // Evaluating earlier could fail, because the page sets `window.documents` only at the end of
    // its module.
    await page.waitForFunction(() => 'documents' in window)
    return {
      page,
      openTab: () => openTab(context),
      signIn: ({ user, runId: sessionRunId }, signInOptions) =>
        page.evaluate(
          async ([userRecord, runId, options]) => {
            // The run id is set first, so that it is in place when `setCredentials` starts its
            // work.
            window.documents.RestClient.setRunId(runId)
            await window.documents.agentService.setCredentials(userRecord, options)
          },
          [user, sessionRunId, signInOptions] as const,
        ),
      signOut: () => page.evaluate(() => window.documents.agentService.logout(false)),
      // This applies to the whole context, so the other tabs of the device go offline too.
      setOffline: (isOffline) => context.setOffline(isOffline),
      request: <T>(...request: Request) =>
        page.evaluate((values) => window.documents.RequestService.request<T>(...values), request),
      readDocuments: () =>
        page.evaluate(async () => {
          // Reads the local database directly instead of sending a request, so that revisions in
          // conflict are visible as they are stored.
          const { pouch } = window.documents.agentStorage.db.userRW()
          const { rows } = await pouch.allDocs({ include_docs: true, conflicts: true })
          // Leaves out rows without a document; the `in` check also narrows the type of the row.
          return rows.flatMap((row) => ('doc' in row && row.doc ? [row.doc] : []))
        }),
    }
  }

  return {
    async startBackEnd() {
      // This first call has no id yet; the id it returns binds everything below to the new back
      // end.
      const backEndId = await getTestServer(getOrigin()).startNewBackEnd()
      return {
        server: getTestServer(getOrigin(), backEndId),
        // Without `clockAhead`, the default of 0 applies and the clock of the device stays
        // unchanged.
        openDevice: (clockAhead) => openDevice(backEndId, clockAhead),
        ...getDocumentServer(getOrigin(), backEndId),
      }
    },
  }
}
