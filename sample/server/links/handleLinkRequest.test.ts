/*
 * Tests the short links through real requests to a back end that is started once and shared, so
 * links created by one test still exist in the next. `shortenUrl` creates a link and
 * `fetchOriginalUrl` resolves it.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { startBackEndForTest, type StartedBackEnd } from '../testing/startBackEndForTest'

let server: StartedBackEnd

beforeAll(async () => {
  server = await startBackEndForTest()
}, 60_000)
afterAll(() => server.close())

/**
 * The status is not checked here. A refused request therefore also has to answer with JSON, and
 * `url` is then undefined.
 */
const shortenUrl = async (url: string): Promise<{ url?: string }> => {
  const body = JSON.stringify({ url, shortenQueryParamsOnly: true, branch: 'master', target: 'web' })
  const response = await fetch(`${server.origin}/server/link/`, { method: 'POST', body })
  return (await response.json()) as { url?: string }
}
const fetchOriginalUrl = async (shortUrl: string): Promise<unknown> =>
  (await fetch(`${server.origin}/server/link/url/?url=${encodeURIComponent(shortUrl)}`)).json()

test('a URL always gets the same short URL, which redirects to it', async () => {
  const longUrl = `${server.origin}/the-tall-chair/?paraId=para_3`
  const { url: shortUrl = '' } = await shortenUrl(longUrl)
  expect(await shortenUrl(longUrl)).toEqual({ url: shortUrl })
  expect(shortUrl).toMatch(/\/link\/[0-9a-zA-Z]{8,}\/$/)
  expect(await fetchOriginalUrl(shortUrl)).toEqual({ url: longUrl })
  expect(await fetchOriginalUrl(`${server.origin}/server/link/zzzz/`)).toEqual({ url: '' })
  // With `manual`, `fetch` does not follow the redirect, so the `location` header can be read.
  const response = await fetch(shortUrl, { redirect: 'manual' })
  expect(response.headers.get('location')).toBe(longUrl)
})

test('the id of a guest is removed from a link, because it opens the session of that guest', async () => {
  const body = JSON.stringify({ userId: 'g-1' })
  await fetch(`${server.origin}/server/rest/session/skiplogin`, { method: 'POST', body })
  const { url = '' } = await shortenUrl(`${server.origin}/the-tall-chair/?uid=g-1&paraId=para_3`)
  // The `&` after the parameter goes with it: `?uid=g-1&paraId=para_3` becomes `?paraId=para_3`.
  expect(await fetchOriginalUrl(url)).toEqual({ url: `${server.origin}/the-tall-chair/?paraId=para_3` })
})

test('a short URL for another site opens a page with a link to it, in which special characters are escaped', async () => {
  const { url = '' } = await shortenUrl('https://elsewhere.test/?a="><script>')
  // If the server did redirect, `manual` would keep `fetch` from requesting the other site, and
  // the status would not be 200.
  const page = await fetch(url, { redirect: 'manual' })
  expect(page.status).toBe(200)
  // Parsing the URL percent-encodes the special characters: `"` becomes `%22`, `>` becomes `%3E`
  // and `<` becomes `%3C`.
  expect(await page.text()).toContain('href="https://elsewhere.test/?a=%22%3E%3Cscript%3E"')
})

test('only http and https URLs can be shortened', async () => {
  expect((await shortenUrl('javascript:alert(1)')).url).toBeUndefined()
})

test('an unknown short URL opens a page that says that the link is unknown', async () => {
  const page = await fetch(`${server.origin}/server/link/zzzz/`)
  expect(await page.text()).toContain('don’t recognize')
})
