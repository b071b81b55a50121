import type { Page } from 'playwright-core'
import { testServer, type TestServer } from '../../sample/server/testing/testServer'

/** A back-end of its own for the browser profile of a page. */
export async function giveServer(page: Page, address: string): Promise<TestServer> {
  const { origin } = new URL(address)
  const value = await testServer(origin).freshServer()
  await page.context().addCookies([{ name: 'sample-server', value, url: origin }])
  return testServer(origin, value)
}
