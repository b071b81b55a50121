import type { Page } from 'playwright-core'
import { getTestServer, type TestServer } from '../../sample/server/testing/getTestServer'

/** A back-end of its own for the browser profile of a page. */
export async function startBackEndForPage(page: Page, address: string): Promise<TestServer> {
  const { origin } = new URL(address)
  const value = await getTestServer(origin).startNewBackEnd()
  await page.context().addCookies([{ name: 'sample-server', value, url: origin }])
  return getTestServer(origin, value)
}
