import { chromium, type Browser, type BrowserContextOptions, type Page } from 'playwright-core'
import { preview, type PreviewServer } from 'vite'
import { afterAll, beforeAll } from 'vitest'
import { findBrowser } from '../../browser.mjs'

export interface Application {
  /** Where the host page lies, "/" at the end. */
  readonly address: string
  /** A new person with an empty profile; the route is what follows the address. */
  open(route?: string, profile?: BrowserContextOptions): Promise<Page>
}

/** The built application with a back-end of its own, for the journeys of one file. */
export function useApplication(): Application {
  let server: PreviewServer
  let browser: Browser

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
    get address() {
      return server.resolvedUrls?.local[0] ?? ''
    },
    async open(route = '', profile = {}) {
      const context = await browser.newContext({ locale: 'en-US', ...profile })
      const page = await context.newPage()
      await page.goto(this.address + route)
      return page
    },
  }
}
