import { chromium, type Browser, type BrowserContextOptions, type Page } from 'playwright-core'
import { preview, type PreviewServer } from 'vite'
import { afterAll, beforeAll } from 'vitest'
import { findBrowser } from '../../browser.mjs'
import { watchErrors } from './watchErrors'

/** In ms: a busy machine is slow, not broken. */
const PATIENCE = 120_000

export interface Application {
  /** Where the host page lies, "/" at the end. */
  readonly url: string
  /**
   * A blank page of a new person with an empty profile. It has no service worker, which would answer before
   * a journey's own routes do, unless the profile says `serviceWorkers: 'allow'`.
   */
  newPage(profile?: BrowserContextOptions): Promise<Page>
  /** The application as a new person finds it; the route is what follows the address. */
  open(route?: string, profile?: BrowserContextOptions): Promise<Page>
  /** Any other error of a page fails the test; those with one of these texts in them are expected until it ends. */
  expectErrors(...texts: string[]): void
}

/** The built application with a back-end of its own, for the journeys of one file. */
export function useApplication(): Application {
  let server: PreviewServer
  let browser: Browser
  const errors = watchErrors()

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
    async newPage(profile = {}) {
      const context = await browser.newContext({ locale: 'en-US', serviceWorkers: 'block', ...profile })
      context.setDefaultTimeout(PATIENCE)
      await errors.watch(context)
      return context.newPage()
    },
    async open(route = '', profile = {}) {
      const page = await this.newPage(profile)
      await page.goto(this.url + route)
      return page
    },
    expectErrors: errors.expectErrors,
  }
}
