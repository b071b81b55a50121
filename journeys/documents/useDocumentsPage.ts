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

/** A browser with a profile of its own. */
export interface Device {
  page: Page
  /** Another page of the same browser. */
  openTab(): Promise<Device>
  signIn(session: CreatedSession, options?: { startWithInitData?: boolean }): Promise<void>
  signOut(): Promise<void>
  setOffline(isOffline: boolean): Promise<void>
  request<T = unknown>(...request: Request): Promise<ServiceResponse<T>>
  /** As they are stored, with their conflicts. */
  readDocuments(): Promise<StoredDocument[]>
}

export interface DocumentsBackEnd extends TestDocumentServer {
  server: TestServer
  /** The clock runs ahead by so many ms. */
  openDevice(clockAhead?: number): Promise<Device>
}

interface Documents {
  /** A fresh document server and its devices. */
  startBackEnd(): Promise<DocumentsBackEnd>
}

function moveClock(ahead: number): void {
  const RealDate = Date
  window.Date = class extends RealDate {
    constructor(...values: []) {
      super(...((values.length ? values : [RealDate.now() + ahead]) as []))
    }
    static override now(): number {
      return RealDate.now() + ahead
    }
  } as DateConstructor
}

export function useDocumentsPage(): Documents {
  let vite: ViteDevServer
  let browser: Browser
  const address = () => vite.resolvedUrls?.local[0]?.replace(/\/$/, '') ?? ''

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

  async function openDevice(room: string, clockAhead = 0): Promise<Device> {
    const context = await browser.newContext()
    await context.addCookies([{ name: 'sample-server', value: room, url: address() }])
    if (clockAhead) await context.addInitScript(moveClock, clockAhead)
    return openTab(context)
  }

  async function openTab(context: BrowserContext): Promise<Device> {
    const page = await context.newPage()
    await page.goto(`${address()}/journeys/documents.html`)
    await page.waitForFunction(() => 'documents' in window)
    return {
      page,
      openTab: () => openTab(context),
      signIn: ({ user, runId }, options) =>
        page.evaluate(
          async ([record, run, credentialsOptions]) => {
            window.documents.RestClient.setRunId(run)
            await window.documents.agentService.setCredentials(record, credentialsOptions)
          },
          [user, runId, options] as const,
        ),
      signOut: () => page.evaluate(() => window.documents.agentService.logout(false)),
      setOffline: (isOffline) => context.setOffline(isOffline),
      request: <T>(...request: Request) =>
        page.evaluate((all) => window.documents.RequestService.request<T>(...all), request),
      readDocuments: () =>
        page.evaluate(async () => {
          const { pouch } = window.documents.agentStorage.db.userRW()
          const { rows } = await pouch.allDocs({ include_docs: true, conflicts: true })
          return rows.flatMap((row) => ('doc' in row && row.doc ? [row.doc] : []))
        }),
    }
  }

  return {
    async startBackEnd() {
      const room = await getTestServer(address()).startNewBackEnd()
      return {
        server: getTestServer(address(), room),
        openDevice: (clockAhead) => openDevice(room, clockAhead),
        ...getDocumentServer(address(), room),
      }
    },
  }
}
