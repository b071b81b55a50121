/*
 * Starts one Vite server and one browser for the tests of a file and opens rooms on them. A room
 * is a fresh server id; its devices send that id as a cookie, and their functions run code in the
 * page through `window.documents`. `openRoom` works only after the `beforeAll` hook, which assigns
 * `vite` and `browser`.
 */
import { chromium, type Browser, type Page } from 'playwright-core'
import { createServer, type ViteDevServer } from 'vite'
import { afterAll, beforeAll } from 'vitest'
import type { Answer } from '@/data/Answer'
import { findBrowser } from '../../browser.mjs'
import { testServer, type TestServer } from '../../sample/server/testing/testServer'
import type {} from './documentsPage'

type Request = [method: string, controller: string, action: string, data?: unknown]

/** A browser with a profile of its own. */
export interface Device {
  page: Page
  signIn(userId: string): Promise<void>
  ask<T = unknown>(...request: Request): Promise<Answer<T>>
}

export interface DocumentsRoom {
  server: TestServer
  openDevice(): Promise<Device>
}

interface Documents {
  /** A fresh document server and its devices. */
  openRoom(): Promise<DocumentsRoom>
}

export function useDocuments(): Documents {
  let vite: ViteDevServer
  let browser: Browser
  // Vite knows its URLs only after `listen`, so this is a function. The final slash is removed
  // because the paths appended to it start with one.
  const address = () => vite.resolvedUrls?.local[0]?.replace(/\/$/, '') ?? ''

  beforeAll(async () => {
    vite = await createServer({ logLevel: 'warn', server: { port: 0, hmr: false, watch: null } })
    await vite.listen()
    browser = await chromium.launch({ executablePath: findBrowser() })
  })
  afterAll(async () => {
    // The browser closes first, so that no page is still open when its server stops.
    await browser.close()
    await vite.close()
  })

  async function openDevice(server: TestServer, room: string): Promise<Device> {
    const context = await browser.newContext()
    // The cookie has to be set before the page loads, so that the first request already carries
    // the room.
    await context.addCookies([{ name: 'sample-server', value: room, url: address() }])
    const page = await context.newPage()
    await page.goto(`${address()}/journeys/documents.html`)
    // The page assigns `window.documents` in its last statement, so its services are initialized
    // by then.
    await page.waitForFunction(() => 'documents' in window)
    return {
      page,
      async signIn(id) {
        // The sign-in runs in the test process; the page only receives the resulting record and
        // run id.
        const { user, runId } = await server.call('signIn', { id })
        await page.evaluate(
          async ([record, run]) => {
            window.documents.RestClient.setRunId(run)
            await window.documents.agentService.setCredentials(record)
          },
          [user, runId] as const,
        )
      },
      // The callback runs in the page and can't see variables of the test, so the request is
      // passed as an argument and has to be serializable.
      ask: <T>(...request: Request) =>
        page.evaluate(
          ([method, controller, action, data]) =>
            window.documents.RequestService.request<T>(method, controller, action, data),
          request,
        ),
    }
  }

  return {
    async openRoom() {
      // The first `testServer` has no room yet and only creates one. The second is bound to it, as
      // are the devices.
      const room = await testServer(address()).freshServer()
      const server = testServer(address(), room)
      return { server, openDevice: () => openDevice(server, room) }
    },
  }
}
