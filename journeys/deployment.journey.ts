import { mkdtemp, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { dirname, join, resolve } from 'node:path'
import { chromium } from 'playwright-core'
import { build, preview } from 'vite'
import { expect, test } from 'vitest'
import { findBrowser } from '../browser.mjs'
import { readDeployment, sampleDeploymentFile } from '../src/start/deploymentPlugin'

const sampleDeployment = readDeployment(sampleDeploymentFile)

test('a build with its own configuration has the right name, edition, books and HTTP headers', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'deployment-'))
  const [firstBook, ...otherBooks] = sampleDeployment.firstPage.popularBooks.map((book) => ({
    ...book,
    cover: resolve(dirname(sampleDeploymentFile), book.cover),
  }))
  const deployment = {
    ...sampleDeployment,
    brand: 'vorla',
    title: 'Our shelf',
    clientBlogUrl: 'https://blog.example/books/',
    editions: { vorla: sampleDeployment.editions.vorla },
    firstPage: {
      ...sampleDeployment.firstPage,
      popularBooks: [{ ...firstBook, title: 'The First of Ours' }, ...otherBooks],
    },
  }
  process.env.CLIENT_CONFIG = join(folder, 'deployment.json')
  await writeFile(process.env.CLIENT_CONFIG, JSON.stringify(deployment))
  const settings = { logLevel: 'error', build: { outDir: join(folder, 'pages') } } as const
  await build(settings)
  const server = await preview({ ...settings, preview: { port: 0 } })
  const browser = await chromium.launch({ executablePath: findBrowser() })
  try {
    const page = await browser.newPage()
    await page.goto(`${server.resolvedUrls?.local[0]}#/about/`)
    await page.getByText('The First of Ours').waitFor()
    await page
      .locator('body.vorla-app .footer-texts')
      .getByText(sampleDeployment.editions.vorla.featuredBooks[0]?.[0]?.name ?? '')
      .waitFor()
    const manifest = await page.request.get(`${server.resolvedUrls?.local[0]}application.webmanifest`)
    expect(await manifest.json()).toMatchObject({ name: 'Our shelf' })
    const fetchFile = (path: string, encodings = 'gzip, br') =>
      page.request.get(`${server.resolvedUrls?.local[0]}${path}`, {
        headers: { 'Accept-Encoding': encodings },
      })
    for (const path of ['', 'index.html', 'no.file']) {
      const { 'content-security-policy': policy } = (await fetchFile(path)).headers()
      expect(policy, path).toContain("frame-ancestors 'self' https://blog.example;")
      expect(policy, path).not.toMatch(/ https:[ ;]/)
    }
    const script = await page.locator('script[src]').first().getAttribute('src')
    for (const [path, type, cacheControl] of [
      [script ?? '', 'text/javascript', 'max-age=31536000, immutable'],
      ['fonts/Romantik.otf', 'font/otf', 'max-age=86400'],
    ] as const) {
      const [brotli, gzip] = await Promise.all([fetchFile(path), fetchFile(path, 'gzip')])
      const headers = {
        'content-type': type,
        'cache-control': cacheControl,
        vary: expect.stringContaining('Accept-Encoding'),
      }
      expect(brotli.headers()).toMatchObject({ ...headers, 'content-encoding': 'br' })
      expect(gzip.headers()).toMatchObject({ ...headers, 'content-encoding': 'gzip' })
      expect((await brotli.body()).equals(await gzip.body()), path).toBe(true)
    }
    const serviceWorkerCode = await (await fetchFile('serviceWorker.js')).text()
    expect(
      /[\w/.-]+\.br\b/.exec(serviceWorkerCode),
      'compressed files in the list for offline use',
    ).toBeNull()

    // The first page contains the messages that it needs, so it does not wait for the file with all messages.
    const slowPage = await browser.newPage()
    await slowPage.route(/\/language\.cmn\.en-/, () => {})
    await slowPage.goto(`${server.resolvedUrls?.local[0]}#/library/`)
    await slowPage.getByPlaceholder('Search for word or phrase').waitFor()
  } finally {
    await browser.close()
    await server.close()
    await rm(folder, { recursive: true })
  }
})
