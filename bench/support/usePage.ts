import { chromium, type Browser, type Page } from 'playwright-core'
import { createServer, type ViteDevServer } from 'vite'
import { afterAll, beforeAll } from 'vitest'
import { findBrowser } from '../../browser.mjs'

/**
 * Starts a development server and a browser for the tests of a file. Returns a function that opens an empty page, which
 * can import these modules and what they need.
 */
export function usePage(...modulePaths: string[]): () => Promise<Page> {
  let server: ViteDevServer
  let browser: Browser

  beforeAll(async () => {
    server = await createServer({
      logLevel: 'warn',
      cacheDir: 'node_modules/.vite-bench',
      optimizeDeps: { entries: modulePaths.map((module) => module.slice(1)) },
      server: { port: 0, hmr: false, fs: { allow: ['bench'] } },
    })
    await server.listen()
    browser = await chromium.launch({ executablePath: findBrowser() })
  })
  afterAll(async () => {
    await browser.close()
    await server.close()
  })

  return async () => {
    const page = await browser.newPage()
    // This script sets the constants that the Vite configuration defines.
    const body = '<!doctype html><script type="module" src="/@vite/env"></script>'
    await page.route('**/blank', (route) => route.fulfill({ contentType: 'text/html', body }))
    await page.goto(`${server.resolvedUrls?.local[0]}blank`)
    return page
  }
}
