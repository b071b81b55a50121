import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { chromium, type Browser } from 'playwright-core'
import { build, preview, type PreviewServer } from 'vite'
import { afterAll, beforeAll } from 'vitest'
import { findBrowser } from '../../browser.mjs'

export interface TestPage {
  readonly url: string
  readonly browser: Browser
}

/**
 * Builds and serves one of the HTML pages in `journeys/`, which show only a part of the application. All tests of a
 * file share the page and a new back end.
 */
export function useTestPage(name: string): TestPage {
  let folder: string
  let server: PreviewServer
  let browser: Browser

  beforeAll(async () => {
    folder = await mkdtemp(join(tmpdir(), `${name}-`))
    const settings = { root: 'journeys', configFile: 'vite.config.ts', logLevel: 'error' } as const
    await build({
      ...settings,
      build: { outDir: folder, minify: false, rollupOptions: { input: `journeys/${name}.html` } },
    })
    server = await preview({ ...settings, build: { outDir: folder }, preview: { port: 0 } })
    browser = await chromium.launch({ executablePath: findBrowser() })
  }, 180_000)
  afterAll(async () => {
    await browser.close()
    await server.close()
    await rm(folder, { recursive: true })
  })

  return {
    get url() {
      return `${server.resolvedUrls?.local[0]}${name}.html`
    },
    get browser() {
      return browser
    },
  }
}
