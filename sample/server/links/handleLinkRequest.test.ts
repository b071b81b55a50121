import { afterAll, beforeAll, expect, test } from 'vitest'
import { startBackEndForTest, type StartedBackEnd } from '../testing/startBackEndForTest'

let server: StartedBackEnd

beforeAll(async () => {
  server = await startBackEndForTest()
}, 60_000)
afterAll(() => server.close())

const shorten = async (url: string): Promise<{ url?: string }> => {
  const body = JSON.stringify({ url, shortenQueryParamsOnly: true, branch: 'master', target: 'web' })
  const answer = await fetch(`${server.origin}/server/link/`, { method: 'POST', body })
  return (await answer.json()) as { url?: string }
}
const expand = async (link: string): Promise<unknown> =>
  (await fetch(`${server.origin}/server/link/url/?url=${encodeURIComponent(link)}`)).json()

test('an address has one short link, which leads back to it', async () => {
  const long = `${server.origin}/the-tall-chair/?paraId=para_3`
  const { url = '' } = await shorten(long)
  expect(await shorten(long)).toEqual({ url })
  expect(url).toMatch(/\/link\/[0-9a-zA-Z]{8,}\/$/)
  expect(await expand(url)).toEqual({ url: long })
  expect(await expand(`${server.origin}/server/link/zzzz/`)).toEqual({ url: '' })
  const followed = await fetch(url, { redirect: 'manual' })
  expect(followed.headers.get('location')).toBe(long)
})

test('no link tells the id of a guest, which opens his session', async () => {
  const body = JSON.stringify({ userId: 'g-1' })
  await fetch(`${server.origin}/server/rest/session/skiplogin`, { method: 'POST', body })
  const { url = '' } = await shorten(`${server.origin}/the-tall-chair/?uid=g-1&paraId=para_3`)
  expect(await expand(url)).toEqual({ url: `${server.origin}/the-tall-chair/?paraId=para_3` })
})

test('nobody is led elsewhere unseen, and nothing but a web address has a link', async () => {
  const { url = '' } = await shorten('https://elsewhere.test/?a="><script>')
  const page = await fetch(url, { redirect: 'manual' })
  expect(page.status).toBe(200)
  expect(await page.text()).toContain('href="https://elsewhere.test/?a=%22%3E%3Cscript%3E"')
  expect((await shorten('javascript:alert(1)')).url).toBeUndefined()
  expect(await (await fetch(`${server.origin}/server/link/zzzz/`)).text()).toContain('don’t recognize')
})
