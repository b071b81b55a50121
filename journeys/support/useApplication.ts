import { chromium, type Browser, type BrowserContextOptions, type Page } from 'playwright-core'
import { preview, type PreviewServer } from 'vite'
import { afterAll, beforeAll } from 'vitest'
import { findBrowser } from '../../browser.mjs'
import { getTestServer, type TestServer } from '../../sample/server/testing/getTestServer'
import { watchErrors } from './watchErrors'

/** In ms. Long, because a busy machine loads pages slowly. */
const TIMEOUT = 120_000

export interface Application {
  /** The URL of the application, with "/" at the end. */
  readonly url: string
  /** Controls the back end that all pages share, except those with `startBackEndForPage`. */
  readonly server: TestServer
  /**
   * Opens an empty page in a new browser profile. Service workers are blocked, because they would answer requests that
   * the test intercepts with `page.route`. To allow them, pass `serviceWorkers: 'allow'`.
   */
  newPage(profile?: BrowserContextOptions): Promise<Page>
  /** Opens the application as a new user. `route` is added to its URL. */
  open(route?: string, profile?: BrowserContextOptions): Promise<Page>
  /** Until the test ends, errors of a page that contain one of these texts are ignored. All others fail the test. */
  expectErrors(...texts: string[]): void
}

/** Serves the built application for all tests of a file, with a new back end. */
export function useApplication(): Application {
  let server: PreviewServer
  let browser: Browser
  const errorWatcher = watchErrors()

  beforeAll(async () => {
    server = await preview({ logLevel: 'warn', preview: { port: 0 } })
    browser = await chromium.launch({
      executablePath: findBrowser(),
      args: ['--autoplay-policy=no-user-gesture-required'],
    })
  })
  afterAll(async () => {
    await browser.close()
    await server.close()
  })

  return {
    get url() {
      return server.resolvedUrls?.local[0] ?? ''
    },
    get server() {
      return getTestServer(new URL(this.url).origin)
    },
    async newPage(profile = {}) {
      const context = await browser.newContext({ locale: 'en-US', serviceWorkers: 'block', ...profile })
      context.setDefaultTimeout(TIMEOUT)
      await errorWatcher.watch(context)
      return context.newPage()
    },
    async open(route = '', profile = {}) {
      const page = await this.newPage(profile)
      await page.goto(this.url + route)
      return page
    },
    expectErrors: errorWatcher.expectErrors,
  }
}
